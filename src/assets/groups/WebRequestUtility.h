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
  // Whether an immediate retry may succeed, as after a dropped or stalled connection.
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

// All network access of the asset groups. It accepts "http", "https" and "file" addresses, bypasses HTTP caches, and
// fails with WebRequestException.
namespace WebRequestUtility {

// A download has no time limit, but it fails if the server sends nothing for this long.
inline constexpr double SilenceSeconds = 20;

// Is called with the number of bytes received so far.
using OnProgress = std::function<void(int64_t)>;

Task<Bytes> GetBytes(std::string uri, int64_t expectedSize = 0, OnProgress onProgress = {});
Task<std::string> GetText(std::string uri);

void DisableHttpCaching(HttpHeaders& headers);

}  // namespace WebRequestUtility
}  // namespace Qel
