#pragma once

#include "app/states/IntroductionCause.h"
#include "ui/framework/screens/OnlineState.h"

namespace Qel {

// The state of a device without a usable account: the title, the registration with the offer of a link, and the
// welcome guide. It ends in the login, with a new account or with one that was taken over.
class StateIntroduction : public OnlineState {
 public:
  struct Regulation {
    IntroductionCause cause = IntroductionCause::NoAccount;
  };

  // The transfer's screen has stored another device's account.
  void TakeOverSucceeded() { Begin(Exit(/*needLinkAccountAfterLogin=*/false)); }

  Regulation regulation;

 private:
  void OnStart() override;
  Task<> Run();
  Task<> ShowTitle();
  Task<bool> ObtainAccount();
  Task<> Exit(bool needLinkAccountAfterLogin);
};

}  // namespace Qel
