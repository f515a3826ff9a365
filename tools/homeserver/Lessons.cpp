/*
 * Records which tutorial lessons a player has cleared and pays dollars for finishing the tutorial
 * battle. Both handlers go through ClearLesson, which keeps the ids in the very record that a
 * GetTutorial call is answered with, so that call needs no handler here.
 */
#include "tools/homeserver/Lessons.h"

#include <algorithm>

#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Rewards.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr int FirstVault = 1;  // the lesson on vaults names it

void SetTutorial(Call& call, const ::Home::SetTutorial::Req& request, ::Home::SetTutorial::Res& answer) {
  for (const int id : request.tutorialid()) {
    // Ids earlier in the request are already saved by then, but the throw undoes them with the
    // call's other changes.
    if (!::enm::TutorialId_IsValid(id)) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such lesson");
    ClearLesson(call, id);
  }
  *answer.mutable_tutorialid() = call.store.Load<::Home::GetTutorial::Res>(call.session.userId).tutorialid();
}

// Only the first call earns anything.
void FinishBattleTutorial(Call& call, const ::Home::FinishBattleTutorial::Req&,
                          ::Home::FinishBattleTutorial::Res& answer) {
  // A repeated call succeeds too, but its answer has no battle result.
  if (!ClearLesson(call, ::enm::TUTORIAL_ID_SEQ_BATTLE_END)) return;
  Assets assets(call.store, call.site, call.session.userId);
  const auto dollars = int64_t(Tuning(call.site, "TUTORIAL_BATTLE_REWARD").param01());
  BookDollars(assets, call.site, {.won = dollars, .vaultId = FirstVault}, *answer.mutable_battleresult());
  assets.Save();
}

const Domain lessons([](Handlers& handlers) {
  handlers.Add(Access::Player, SetTutorial);
  handlers.Add(Access::Player, FinishBattleTutorial);
});

}  // namespace

bool ClearLesson(Call& call, int id) {
  auto cleared = call.store.Load<::Home::GetTutorial::Res>(call.session.userId);
  // Looking first keeps each id in the list just once, and tells FinishBattleTutorial whether to
  // pay.
  if (std::ranges::count(cleared.tutorialid(), id) > 0) return false;
  cleared.add_tutorialid(id);
  call.store.Save(call.session.userId, cleared);
  return true;
}

}  // namespace Qel::Serving
