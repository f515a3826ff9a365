#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/Bytes.h"
#include "engine/net/HttpHeaders.h"
#include "engine/net/NetError.h"
#include "engine/task/Task.h"

namespace Qel {

enum class HttpMethod { Get, Post, Put };

// How much of an answer's body has come.
struct HttpProgress {
  uint64_t received = 0;
  std::optional<uint64_t> total;  // if the server has told
};

struct HttpRequest {
  HttpMethod method = HttpMethod::Get;
  std::string url;      // "http" or "https"
  HttpHeaders headers;  // only "Host" and "Content-Length" are added: no content type, no cookies
  Bytes body;

  // In real time from the start; 0 is no limit.
  double headerSeconds = 0;  // until the answer's headers are in
  double totalSeconds = 0;
  // For a download that may take any time: how long connecting may take, and how long the server may then say nothing.
  double silenceSeconds = 0;
  size_t maxBodySize = 64 << 20;

  // Called as the body of a successful answer comes in, and never after the task has ended.
  std::function<void(HttpProgress)> onProgress;
};

struct HttpResponse {
  bool IsSuccess() const { return status >= 200 && status < 300; }
  std::string_view Text() const { return AsText(body); }

  int status = 0;
  std::string reason;
  HttpHeaders headers;
  Bytes body;
};

// Returns the whole answer, whatever its status, in FrameStage::Poll; fails with NetError. Cancelling the task ends the
// exchange. Certificates are checked against the system's roots, connections are kept for the next request, and a GET
// follows redirects.
//
//   const HttpResponse page = co_await SendHttp({.url = address, .totalSeconds = 10});
Task<HttpResponse> SendHttp(HttpRequest request);
// Closes the connections that are kept for the next request.
void CloseIdleHttpConnections();
// For tests: waits, without a frame, until all requests and WebSocket handshakes have their answer but `withheld()` of
// them, which the server keeps back on purpose.
void AwaitHttpAnswers(const std::function<size_t()>& withheld);

// "NotFound" for 404; the number for a status without a name.
std::string HttpStatusName(int status);

}  // namespace Qel
