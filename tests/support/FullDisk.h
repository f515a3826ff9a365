#pragma once

#include <csignal>

#include <sys/resource.h>

namespace Qel {

// While it lives, no file of this process takes another byte.
class FullDisk {
 public:
  FullDisk() {
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit nothing{0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &nothing);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handlerBefore);
  }

 private:
  void (*handlerBefore)(int) = std::signal(SIGXFSZ, SIG_IGN);
  rlimit before{};
};

}  // namespace Qel
