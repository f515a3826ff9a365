#pragma once

#include <memory>

#include "battle/session/Regulation.h"

namespace Home {
class GetBattleResult_Res;
}

namespace Qel {

// The state that follows a battle, and wants to know how it went.
class IAfterBattle {
 public:
  // Before its first frame. `response` is the home server's answer to the result, and may be null.
  virtual void OnAfterBattle(Battle::Rule rule, std::shared_ptr<const ::Home::GetBattleResult_Res> response) = 0;

 protected:
  ~IAfterBattle() = default;
};

}  // namespace Qel
