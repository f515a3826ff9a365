/*
 * Stores what players choose for themselves: client settings and the chat palette. Both calls
 * check every entry before they save, so a refused request changes nothing. SetConfig merges into
 * what is stored, while SetBattleChat replaces it.
 */
#include <algorithm>
#include <set>

#include "proto/home.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

void SetConfig(Call& call, const ::Home::SetConfig::Req& request, ::Home::SetConfig::Res&) {
  auto settings = call.store.Load<::Home::GetConfig::Res>(call.session.userId);
  auto& entries = *settings.mutable_appconfig();
  for (const auto& entry : request.appconfig()) {
    if (!::common::AppConfig::Type_IsValid(entry.type()))
      throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such setting");
    // Keeps one entry for each type: a known one is overwritten, a new one added, and those that
    // the request doesn't mention stay.
    const auto held = std::ranges::find(entries, entry.type(), &::common::AppConfig::type);
    (held == entries.end() ? *entries.Add() : *held) = entry;
  }
  call.store.Save(call.session.userId, settings);
}

void SetBattleChat(Call& call, const ::Home::SetBattleChat::Req& request, ::Home::SetBattleChat::Res&) {
  // The same six that a new account gets: four phrases and two emotions.
  constexpr int Slots = 6;
  const auto phrases = Rows<::BattleChat::Store>(call.site);
  const auto emotions = Rows<::BattleEmotion::Store>(call.site);
  std::set<int> indexes;
  for (const auto& slot : request.battlechat()) {
    const bool exists = slot.type() == ::common::BattleChat::EMOTION
                            ? std::ranges::count(emotions, slot.id(), &::BattleEmotion::Item::type) > 0
                            : std::ranges::count(phrases, slot.id(), &::BattleChat::Item::id) > 0;
    // The insertion fails if the index was used before, so two entries for slot 2 are refused. A
    // request may fill fewer slots, and the rest are then empty.
    if (slot.index() < 0 || slot.index() >= Slots || !indexes.insert(slot.index()).second || !exists)
      throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a slot or a phrase that isn't there");
  }
  ::Home::GetBattleChat::Res presets;
  *presets.mutable_battlechat() = request.battlechat();
  call.store.Save(call.session.userId, presets);
}

// What a player sets.
const Domain settings([](Handlers& handlers) {
  handlers.Add(Access::Player, SetConfig);
  handlers.Add(Access::Player, SetBattleChat);
});

}  // namespace
}  // namespace Qel::Serving
