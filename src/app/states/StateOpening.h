#pragma once

#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// Between a new account's first login and the home: plays the opening movie. It stands where the tutorial's battle
// will, whose end the movie is. A movie that can't be had is left out.
class StateOpening : public OnlineState {
 public:
  // The account has just been registered. The note outlasts the run.
  static void MarkDue(int64_t userId);
  static bool IsDue(int64_t userId);

 private:
  void OnStart() override;
  Task<> Run();
  Task<> PlayMovie();
};

}  // namespace Qel
