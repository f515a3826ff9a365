/*
 * Sends an HTTP/1.1 request and gathers its answer. SendHttp has an Exchange run it: for each
 * address this takes or opens a connection, writes the request and feeds what arrives to an
 * HttpReader, first up to the end of the headers, then of the body. Separate limits hold for the
 * headers, for the whole and for each wait on the network.
 */
#include "engine/net/Http.h"

#include <fmt/format.h>

#include "engine/frame/Time.h"
#include "engine/net/detail/ConnectionPool.h"
#include "engine/net/detail/HttpReader.h"
#include "engine/net/detail/Network.h"
#include "engine/net/detail/TimeLimit.h"

namespace Qel {
namespace {

constexpr int MaxRedirects = 8;

std::string_view WireName(HttpMethod method) {
  return method == HttpMethod::Get ? "GET" : method == HttpMethod::Post ? "POST" : "PUT";
}

bool IsHttp(const Url& url) { return url.scheme == "http" || url.scheme == "https"; }

// Other 3xx answers, such as 304, go to the caller as they are.
bool IsRedirect(int status) {
  return status == 301 || status == 302 || status == 303 || status == 307 || status == 308;
}

// One request from its start to its answer, over as many connections as that takes. SendHttp owns it.
class Exchange : public Object {
 public:
  // Parses the member, as the parameter has been moved from. `request` must stay declared before
  // `url` for this.
  explicit Exchange(HttpRequest request) : request(std::move(request)), url(Url::Parse(this->request.url)) {
    if (!IsHttp(url)) throw NetError(NetError::Kind::BadRequest, "the address is neither http nor https");
    this->request.headers.CheckSendable();
  }

  Task<HttpResponse> Run() {
    const Network::OwedAnswer owed;
    // Taken once, so that the limits span all redirects instead of starting anew with each.
    const double start = Time::Real();
    // Eight redirects make up to nine requests; if the ninth answer redirects too, the loop ends
    // and we throw.
    for (int redirects = 0; redirects <= MaxRedirects; ++redirects) {
      co_await WithinLimit(AskForHeaders(), request.headerSeconds, start);
      co_await WithinLimit(ReadBody(), request.totalSeconds, start);
      // Comes before FollowRedirect, which changes `url`: the connection belongs to the address it
      // was opened for.
      if (reader->KeepsConnection()) ConnectionPool::I()->Keep(url, std::move(connection));
      if (!FollowRedirect(reader->Response())) co_return std::move(reader->Response());
    }
    throw NetError(NetError::Kind::BadRedirect, "too many redirects");
  }

 private:
  void OnDestroy() override { connection.Reset(); }

  template <class T>
  Task<T> UnlessSilent(Task<T> task) const {
    // The clock starts with each call, so a long download passes as long as no single wait exceeds
    // the limit.
    return WithinLimit(std::move(task), request.silenceSeconds, Time::Real());
  }

  Task<> AskForHeaders() {
    connection = ConnectionPool::I()->Take(url);
    if (connection) {
      try {
        // Awaited inside the `try`, or the error would pass the handler by.
        co_return co_await Ask();
      } catch (const NetError& error) {
        // The server may have closed the connection just as we reused it. Only a GET is safe to send twice.
        const bool unanswered = error.kind == NetError::Kind::CannotWrite || error.kind == NetError::Kind::NoAnswer;
        if (!unanswered || request.method != HttpMethod::Get) throw;
      }
    }
    // Reached when no connection was kept or the kept one failed us. An error from here on is
    // final.
    connection = co_await UnlessSilent(Connection::Open(url));
    co_await Ask();
  }

  Task<> Ask() {
    // A new reader drops what a failed attempt or a redirect left behind.
    reader.emplace(request.maxBodySize);
    co_await connection->Write(Serialize());
    while (!reader->HasHeaders()) co_await ReadMore();
  }

  Task<> ReadBody() {
    // The start of the body may have come along with the headers.
    ReportProgress();
    while (!reader->IsDone()) {
      co_await ReadMore();
      ReportProgress();
    }
  }

  Task<> ReadMore() {
    const Connection::Chunk chunk = co_await UnlessSilent(connection->Read());
    if (chunk.bytes.empty()) {
      // In HTTP, a body of untold length ends with the connection, so an end isn't yet an error.
      reader->End(chunk.endedInOrder);
    } else {
      reader->Add(chunk.bytes);
    }
  }

  void ReportProgress() {
    if (request.onProgress && reader->Response().IsSuccess()) request.onProgress(reader->Progress());
  }

  Bytes Serialize() const {
    std::string head =
        fmt::format("{} {} HTTP/1.1\r\nHost: {}\r\n", WireName(request.method), url.target, url.Authority());
    for (const auto& [name, value] : request.headers.lines) head += fmt::format("{}: {}\r\n", name, value);
    // A POST without a body states a length of 0; a GET without one states nothing.
    if (request.method != HttpMethod::Get || !request.body.empty()) {
      head += fmt::format("Content-Length: {}\r\n", request.body.size());
    }
    Bytes bytes = ToBytes(head + "\r\n");
    bytes.insert(bytes.end(), request.body.begin(), request.body.end());
    return bytes;
  }

  // Returns true if Run has to ask again, with `url` already changed. A POST or PUT gets the
  // redirect itself as its answer, and so does a GET if no location is given.
  bool FollowRedirect(const HttpResponse& response) {
    if (request.method != HttpMethod::Get || !IsRedirect(response.status)) return false;
    const std::vector<std::string> locations = response.headers.All("Location");
    if (locations.empty()) return false;

    const Url next = url.Resolve(locations.front());
    if (!IsHttp(next) || (url.IsSecure() && !next.IsSecure())) {
      throw NetError(NetError::Kind::BadRedirect, "redirected to a less secure address");
    }
    // These were meant for the first origin. They stay removed even if a later redirect leads back
    // there.
    if (next.Origin() != url.Origin()) {
      request.headers.Remove("Cookie");
      request.headers.Remove("Authorization");
    }
    url = next;
    return true;
  }

  HttpRequest request;
  Url url;
  Own<Connection> connection;
  std::optional<HttpReader> reader;
};

}  // namespace

Task<HttpResponse> SendHttp(HttpRequest request) {
  // The total limit is applied to the body alone, so without this the wait for the headers would
  // have none.
  if (request.headerSeconds <= 0) request.headerSeconds = request.totalSeconds;
  const Own<Exchange> exchange = MakeOwn<Exchange>(std::move(request));
  co_return co_await exchange->Run();
}

void CloseIdleHttpConnections() { ConnectionPool::I()->Clear(); }

}  // namespace Qel
