#pragma once

#include <memory>

#include "engine/net/Http.h"

namespace Qel {

// Parses one HTTP response from a connection's bytes, however they are split. Its exchange owns it. Throws NetError.
class HttpReader {
 public:
  explicit HttpReader(size_t maxBodySize);
  ~HttpReader();

  void Add(ByteView bytes);
  // No more will come. That is the end of a body without a length, if the connection was closed `inOrder`.
  void End(bool inOrder);

  bool HasHeaders() const;
  bool IsDone() const;
  // Whether another request may follow on the connection.
  bool KeepsConnection() const;
  HttpProgress Progress() const;
  HttpResponse& Response();

 private:
  class Parser;

  const size_t maxBodySize;
  std::unique_ptr<Parser> parser;
  Bytes unread;
  bool gotBytes = false;
};

}  // namespace Qel
