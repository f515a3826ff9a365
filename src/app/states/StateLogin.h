#pragma once

#include "app/states/GameState.h"

namespace Qel {

// Where the boot of a client ends. It doesn't log in yet.
class StateLogin : public GameState {
 public:
  struct Regulation {
    bool fromIntroduction = false;
    bool needLinkAccountAfterLogin = false;
  };

  Regulation regulation;

 private:
  void OnStart() override;
};

}  // namespace Qel
