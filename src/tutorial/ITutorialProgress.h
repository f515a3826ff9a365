#pragma once

namespace Qel {

// What the gauge of the tutorial's window shows.
class ITutorialProgress {
 public:
  struct Progress {
    bool operator==(const Progress&) const = default;

    float progress = 0;
    float total = 1;
    float rate = 0;  // the gauge's fill
  };

  virtual Progress GetProgress() const = 0;

 protected:
  ~ITutorialProgress() = default;
};

}  // namespace Qel
