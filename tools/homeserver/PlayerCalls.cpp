#include <algorithm>

#include "proto/home.pb.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {
namespace {

constexpr int firstGang = 1;
constexpr int firstRank = 101;
constexpr int partKinds = 8;
constexpr std::array firstBullets = {1, 2, 3, 4};
constexpr int64_t firstDollars = 10'000;
constexpr int firstCredits = 100;
constexpr size_t inquiryCodeLength = 10;

void GiveGang(Call& call, ::common::User& user) {
  ::Home::GetGang::Res gangs;
  auto& gang = *gangs.add_gangster();
  gang.set_gangid(firstGang);
  gang.set_count(1);
  gang.add_costume()->mutable_partsid()->Resize(partKinds, 0);
  call.store.Save(user.profile().userid(), gangs);

  user.mutable_profile()->set_gangid(gang.gangid());
  user.mutable_maincaractor()->set_id(gang.gangid());
  *user.mutable_maincaractor()->mutable_costume() = gang.costume(0);
}

void GiveBullets(Call& call, ::common::User& user) {
  ::Home::GetBullet::Res bullets;
  ::Home::GetMagazine::Res magazines;
  auto& magazine = *magazines.add_magazine();
  for (const int id : firstBullets) {
    auto& owned = *bullets.add_bullet();
    owned.set_bulletid(id);
    owned.set_count(1);
    owned.set_acquisitiondate(UnixTime());
    auto& loaded = *magazine.add_loadedbullet();
    loaded.set_position(user.mainbullet_size());
    loaded.set_bulletid(id);
    auto& carried = *user.add_mainbullet();
    carried.set_bulletid(id);
    carried.set_count(owned.count());
  }
  call.store.Save(user.profile().userid(), bullets);
  call.store.Save(user.profile().userid(), magazines);
}

void SetTutorial(Call& call, const ::Home::SetTutorial::Req& request, ::Home::SetTutorial::Res& answer) {
  auto cleared = call.store.Load<::Home::GetTutorial::Res>(call.session.userId);
  std::set<int> known(cleared.tutorialid().begin(), cleared.tutorialid().end());
  for (const int id : request.tutorialid()) {
    if (known.insert(id).second) cleared.add_tutorialid(id);
  }
  call.store.Save(call.session.userId, cleared);
  *answer.mutable_tutorialid() = cleared.tutorialid();
}

void SetConfig(Call& call, const ::Home::SetConfig::Req& request, ::Home::SetConfig::Res&) {
  auto settings = call.store.Load<::Home::GetConfig::Res>(call.session.userId);
  auto& entries = *settings.mutable_appconfig();
  for (const auto& entry : request.appconfig()) {
    const auto held = std::ranges::find(entries, entry.type(), &::common::AppConfig::type);
    (held == entries.end() ? *entries.Add() : *held) = entry;
  }
  call.store.Save(call.session.userId, settings);
}

void SetBattleChat(Call& call, const ::Home::SetBattleChat::Req& request, ::Home::SetBattleChat::Res&) {
  ::Home::GetBattleChat::Res presets;
  *presets.mutable_battlechat() = request.battlechat();
  call.store.Save(call.session.userId, presets);
}

}  // namespace

void Furnish(Call& call, int64_t userId, const std::string& name, int iconId) {
  ::common::User user;
  auto& profile = *user.mutable_profile();
  profile.set_userid(userId);
  profile.set_name(name);
  profile.set_icon(iconId);
  profile.set_battlerankid(firstRank);
  user.mutable_battlerank()->set_rankid(firstRank);
  user.mutable_battlerank()->set_bestrankid(firstRank);
  user.set_inquirycode(NewSecret().substr(0, inquiryCodeLength));
  user.set_dollar(firstDollars);
  user.mutable_credit()->set_free(firstCredits);
  user.mutable_battledollar();
  GiveGang(call, user);
  GiveBullets(call, user);
  call.store.Save(userId, user);
}

void AddPlayerCalls(Handlers& handlers) {
  handlers.Add(Access::Player, SetTutorial);
  handlers.Add(Access::Player, SetConfig);
  handlers.Add(Access::Player, SetBattleChat);
}

}  // namespace Qel::Serving
