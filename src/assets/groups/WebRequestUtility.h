#pragma once

#include <cstdint>
#include <functional>
#include <stdexcept>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/net/HttpHeaders.h"
#include "engine/task/Task.h"

namespace Qel {

// A file could not be fetched from the asset server.
class WebRequestException : public std::runtime_error {
 public:
  // `responseCode` is the status of an HTTP error, and 0 if the transport failed.
  WebRequestException(std::string errorMessage, std::string uri, int responseCode = 0);

  bool IsHttpError() const { return responseCode != 0; }
  // Whether the same request may well succeed at once: a connection that was cut, or fell silent.
  virtual bool IsRetryableException() const;

  const std::string uri;
  const int responseCode;
  const std::string errorMessage;
};

// The download ended well, but its bytes are not the bundle.
class WebRequestAssetBundleNullException : public WebRequestException {
 public:
  using WebRequestException::WebRequestException;
  bool IsRetryableException() const override { return true; }
};

// The asset groups' one road to the network. It takes "http", "https" and "file" addresses, lets no cache on the way
// answer, and fails with WebRequestException.
namespace WebRequestUtility {

// A download may take any time, but a server that says nothing for so long is given up.
inline constexpr double SilenceSeconds = 20;

// Hears how many bytes have come so far.
using OnProgress = std::function<void(int64_t)>;

Task<Bytes> GetBytes(std::string uri, int64_t expectedSize = 0, OnProgress onProgress = {});
Task<std::string> GetText(std::string uri);

void DisableHttpCaching(HttpHeaders& headers);

}  // namespace WebRequestUtility
}  // namespace Qel
