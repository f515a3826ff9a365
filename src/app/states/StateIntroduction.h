#pragma once

#include "app/states/IntroductionCause.h"
#include "app/states/OnlineState.h"

namespace Qel {

// The state of a device without a usable account. It ends in the login, with a new account or one that was taken over.
class StateIntroduction : public OnlineState {
 public:
  struct Regulation {
    IntroductionCause cause = IntroductionCause::NoAccount;
  };

  Regulation regulation;

 private:
  void OnStart() override;
  Task<> Run();
};

}  // namespace Qel
