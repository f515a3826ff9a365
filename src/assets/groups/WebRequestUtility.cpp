/*
 * Reads a whole file or HTTP body into memory and reports failures as a WebRequestException that
 * names the address. GetBytes chooses by the scheme and translates the errors of both ways, and
 * GetText builds on it. The texts chosen for network errors also carry a decision:
 * IsRetryableException compares them, and the bundle download repeats its request on that answer.
 */
#include "assets/groups/WebRequestUtility.h"

#include <algorithm>
#include <system_error>

#include <fmt/format.h>

#include "engine/net/Http.h"
#include "engine/net/Url.h"
#include "engine/storage/Files.h"

namespace Qel {
namespace {

// An error that should be retried must be mapped to one of these three texts in ErrorText.
constexpr std::string_view Aborted = "Request aborted";
constexpr std::string_view NotWritten = "Unable to write data";
constexpr std::string_view NotAnswered = "Received no data in response";

std::string_view ErrorText(const NetError& error) {
  switch (error.kind) {
    case NetError::Kind::Interrupted:
    case NetError::Kind::TimedOut: return Aborted;
    case NetError::Kind::CannotWrite: return NotWritten;
    case NetError::Kind::NoAnswer: return NotAnswered;
    default: return error.what();
  }
}

Task<Bytes> ReadLocal(std::string uri) {
  std::optional<Bytes> bytes = co_await ReadFileAsync(Url::Parse(uri).Path());
  if (!bytes) throw WebRequestException("there is no such file", uri);
  co_return std::move(*bytes);
}

Task<Bytes> Download(std::string uri, int64_t expectedSize, WebRequestUtility::OnProgress onProgress) {
  HttpRequest request{.url = uri, .silenceSeconds = WebRequestUtility::SilenceSeconds};
  WebRequestUtility::DisableHttpCaching(request.headers);
  // Raises the limit for a large bundle but doesn't lower it: a limit of 100 and a size of 250
  // give 250, and a size of 0 leaves 100. The size must not be negative, as it would turn into a
  // huge limit.
  request.maxBodySize = std::max<size_t>(request.maxBodySize, expectedSize);
  if (onProgress) request.onProgress = [onProgress](HttpProgress progress) { onProgress(progress.received); };
  HttpResponse response = co_await SendHttp(std::move(request));
  if (!response.IsSuccess()) throw WebRequestException(HttpStatusName(response.status), uri, response.status);
  co_return std::move(response.body);
}

}  // namespace

// The base is initialized before the members, so the message is formatted before the two strings
// are moved away.
WebRequestException::WebRequestException(std::string errorMessage, std::string uri, int responseCode)
    : runtime_error(fmt::format("{} (uri: {}, isHttpError: {}, responseCode: {})", errorMessage, uri,
                                responseCode != 0 ? "True" : "False", responseCode)),
      uri(std::move(uri)),
      responseCode(responseCode),
      errorMessage(std::move(errorMessage)) {}

bool WebRequestException::IsRetryableException() const {
  return !IsHttpError() && (errorMessage == Aborted || errorMessage == NotWritten || errorMessage == NotAnswered);
}

namespace WebRequestUtility {

Task<Bytes> GetBytes(std::string uri, int64_t expectedSize, OnProgress onProgress) {
  try {
    // The await has to be inside the try block for the handlers to see a failure. They still need
    // `uri`, so it is passed on as a copy.
    if (Url::Parse(uri).scheme == "file") co_return co_await ReadLocal(uri);
    co_return co_await Download(uri, expectedSize, std::move(onProgress));
  } catch (const NetError& error) {
    throw WebRequestException(std::string(ErrorText(error)), uri);
  } catch (const std::system_error& error) {
    throw WebRequestException(error.what(), uri);
  }
}

Task<std::string> GetText(std::string uri) {
  const Bytes bytes = co_await GetBytes(std::move(uri));
  co_return std::string(AsText(bytes));
}

void DisableHttpCaching(HttpHeaders& headers) {
  // Keeps a cache on the way from answering with an old catalogue hash.
  headers.Add("Cache-Control", "max-age=0, no-cache, no-store, must-revalidate");
  headers.Add("Pragma", "no-cache");
  headers.Add("Expires", "0");
}

}  // namespace WebRequestUtility
}  // namespace Qel
