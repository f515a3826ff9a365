#include "home/team/TeamBattleCountdown.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "ui/framework/manager/HomeUI.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<TeamBattleCountdown> registered;

}  // namespace

void TeamBattleCountdown::Fields(FieldVisitor& f) {
  f("battleNames", battleNames);
  f("rootCountDown", rootCountDown);
  f("textCountDown", digits.number.text);
  f("go", go);
}

Task<> TeamBattleCountdown::Show(::enm::BattleMode mode, UIOwner owner) {
  const auto countdown = co_await UIManager::I()->AddAsync<TeamBattleCountdown>(
      UI::Canvas::Modal, HomeUIExt::Path(HomeUI::TEAM_COUNT), owner);
  const Finally remove([countdown] {
    if (countdown) UIManager::I()->RemoveByInstance(countdown->object);
  });
  co_await countdown->Play(mode);
}

// In real time, since the server counts too.
Task<> TeamBattleCountdown::Play(::enm::BattleMode mode) {
  constexpr int Seconds = 3;
  for (size_t i = 0; i < battleNames.size(); ++i) battleNames[i]->SetActive(i == static_cast<size_t>(mode));
  for (int seconds = Seconds; seconds > 0; --seconds) {
    digits.ChangeCount(seconds);
    co_await Delay(1);
  }
  rootCountDown->SetActive(false);
  go->SetActive(true);
  co_await Delay(1);
}

}  // namespace Qel
