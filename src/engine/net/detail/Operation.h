#pragma once

#include <memory>

#include <boost/system/error_code.hpp>

#include "engine/task/Source.h"

namespace Qel {

// An operation of Asio as a task: this is its completion handler. The task is cancelled with `owner`.
class Operation {
 public:
  struct Result {
    boost::system::error_code error;
    size_t size = 0;
  };

  // `buffers` is what the operation works on, which must stay until Asio has let go of it.
  Operation(const Object* owner, std::shared_ptr<void> buffers)
      : source(std::make_shared<Source<Result>>(owner)), buffers(std::move(buffers)) {}

  void operator()(boost::system::error_code error, size_t size = 0) const { source->Set(Result{error, size}); }
  Task<Result> Finished() const { return source->Answer(); }

 private:
  std::shared_ptr<Source<Result>> source;
  std::shared_ptr<void> buffers;
};

}  // namespace Qel
