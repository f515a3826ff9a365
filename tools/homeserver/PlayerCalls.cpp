#include <algorithm>
#include <set>

#include "proto/home.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Lessons.h"
#include "tools/homeserver/Rewards.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr int FirstVault = 1;  // the lesson on vaults names it

void SetTutorial(Call& call, const ::Home::SetTutorial::Req& request, ::Home::SetTutorial::Res& answer) {
  for (const int id : request.tutorialid()) {
    if (!::enm::TutorialId_IsValid(id)) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such lesson");
    ClearLesson(call, id);
  }
  *answer.mutable_tutorialid() = call.store.Load<::Home::GetTutorial::Res>(call.session.userId).tutorialid();
}

// Only the first call earns anything.
void FinishBattleTutorial(Call& call, const ::Home::FinishBattleTutorial::Req&,
                          ::Home::FinishBattleTutorial::Res& answer) {
  if (!ClearLesson(call, ::enm::TUTORIAL_ID_SEQ_BATTLE_END)) return;
  Assets assets(call.store, call.site, call.session.userId);
  const auto dollars = int64_t(Tuning(call.site, "TUTORIAL_BATTLE_REWARD").param01());
  BookDollars(assets, call.site, {.won = dollars, .vaultId = FirstVault}, *answer.mutable_battleresult());
  assets.Save();
}

void SetConfig(Call& call, const ::Home::SetConfig::Req& request, ::Home::SetConfig::Res&) {
  auto settings = call.store.Load<::Home::GetConfig::Res>(call.session.userId);
  auto& entries = *settings.mutable_appconfig();
  for (const auto& entry : request.appconfig()) {
    if (!::common::AppConfig::Type_IsValid(entry.type()))
      throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such setting");
    const auto held = std::ranges::find(entries, entry.type(), &::common::AppConfig::type);
    (held == entries.end() ? *entries.Add() : *held) = entry;
  }
  call.store.Save(call.session.userId, settings);
}

void SetBattleChat(Call& call, const ::Home::SetBattleChat::Req& request, ::Home::SetBattleChat::Res&) {
  constexpr int Slots = 6;
  const auto phrases = Rows<::BattleChat::Store>(call.site);
  const auto emotions = Rows<::BattleEmotion::Store>(call.site);
  std::set<int> indexes;
  for (const auto& slot : request.battlechat()) {
    const bool exists = slot.type() == ::common::BattleChat::EMOTION
                            ? std::ranges::count(emotions, slot.id(), &::BattleEmotion::Item::type) > 0
                            : std::ranges::count(phrases, slot.id(), &::BattleChat::Item::id) > 0;
    if (slot.index() < 0 || slot.index() >= Slots || !indexes.insert(slot.index()).second || !exists)
      throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a slot or a phrase that isn't there");
  }
  ::Home::GetBattleChat::Res presets;
  *presets.mutable_battlechat() = request.battlechat();
  call.store.Save(call.session.userId, presets);
}

// What a player sets.
const Domain settings([](Handlers& handlers) {
  handlers.Add(Access::Player, SetTutorial);
  handlers.Add(Access::Player, FinishBattleTutorial);
  handlers.Add(Access::Player, SetConfig);
  handlers.Add(Access::Player, SetBattleChat);
});

}  // namespace

bool ClearLesson(Call& call, int id) {
  auto cleared = call.store.Load<::Home::GetTutorial::Res>(call.session.userId);
  if (std::ranges::count(cleared.tutorialid(), id) > 0) return false;
  cleared.add_tutorialid(id);
  call.store.Save(call.session.userId, cleared);
  return true;
}

}  // namespace Qel::Serving
