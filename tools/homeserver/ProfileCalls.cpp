/*
 * Serves the account's own profile and the posters of its gangs. Name and icon are changed through
 * Assets and saved together. Posters lie in one stored message for each account: SetGangProfile
 * checks a poster completely before it replaces the old one, and GetGangProfile joins the stored
 * posters with the gangs that are owned now. Which pieces may be used is decided by CheckOpen,
 * against the lists that OwnedPieces derives from the profile and the best battle rank.
 */
#include <cmath>
#include <set>

#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ProfileBackground.pb.h"
#include "proto/tables/ProfileFrame.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "proto/tables/ProfilePose.pb.h"
#include "proto/tables/ProfileStamp.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Input.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Teams.h"

namespace Qel::Serving {
namespace {

using Ids = google::protobuf::RepeatedField<int32_t>;

// For the icons and stamps of one poster together.
constexpr int MostStickers = 500;

// Refuses the call unless the row is open to all, or owned.
template <class Table>
void CheckOpen(const Site& site, int id, const Ids& owned) {
  // An id without a row is refused like one that isn't owned. Type 0 marks a piece that is open to
  // all.
  const auto row = FindRow<Table>(site, id);
  if (!row || (row->type() != 0 && std::ranges::count(owned, id) == 0))
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, fmt::format("{} {} isn't open", Table::descriptor()->full_name(), id));
}

// A name is free once in so many days. Its price inside of them is in bought credits.
void ChangeName(Call& call, Assets& assets, const ::Home::ChangeProfile::ChangeName& change) {
  if (!IsName(change.name())) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a name has 1 to 8 characters");
  const auto tuning = Tuning(call.site, "ACCOUNT_PROFILE_01");
  ::Home::GetProfile::Res& kept = assets.Profile();
  const int64_t now = call.site.clock.UnixTime();
  // A date of 0 makes the age huge, so a first change is free. The age is negative if the clock
  // has been set back, and that is free too. With 30 for param01, a change is free again exactly
  // 30 days after the last.
  const int64_t age = now - kept.playernamelastupdate();
  const bool isFree = age < 0 || age >= int64_t(tuning.param01()) * SecondsOfADay;
  // A free change goes through Pay as well, with a price of 0 and the client's bill. The payment
  // comes before the name is touched.
  assets.Pay({::Home::GetBulletGacha::PAYMENT_CREDIT_CHARGED, isFree ? 0 : int64_t(tuning.param02())}, change.bill());
  assets.User().mutable_profile()->set_name(change.name());
  kept.set_playernamelastupdate(now);
}

void ChangeProfile(Call& call, const ::Home::ChangeProfile::Req& request, ::Home::ChangeProfile::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  if (request.has_changename()) ChangeName(call, assets, request.changename());
  // 0 leaves the icon as it is. A refusal here comes before Save, so a new name from the same
  // request isn't saved either.
  if (request.iconid() != 0) {
    CheckOpen<::ProfileIcon::Store>(call.site, request.iconid(), assets.Profile().iconid());
    assets.User().mutable_profile()->set_icon(request.iconid());
  }
  assets.Save();
  // This gets only the user id, not the assets, so the changes have to be saved before it runs.
  UpdateTeamMember(call, call.session.userId);
}

void GetProfile(Call& call, const ::Home::GetProfile::Req&, ::Home::GetProfile::Res& answer) {
  // The stored message has the type of the answer and is loaded straight into it. The current name
  // and icon are kept in the user record, and are filled in from there.
  call.store.Load(call.session.userId, answer);
  const auto user = call.store.Load<::common::User>(call.session.userId);
  answer.mutable_currentprofile()->set_playername(user.profile().name());
  answer.mutable_currentprofile()->set_iconid(user.profile().icon());
}

// Adds the pieces that a battle rank has brought.
template <class Table>
void AddUnlocked(const Site& site, int bestRankId, Ids& owned) {
  for (const auto& row : Rows<Table>(site)) {
    // The type is also the id of the rank that brings the piece: one of type 3 is owned once the
    // best rank is 3 or more. Type 0 is left out, as CheckOpen lets it pass without being owned.
    if (row.type() != 0 && row.type() <= bestRankId) owned.Add(row.id());
  }
}

// What the account can decorate posters with, beside what is open to all.
::Home::GetGangProfile::Res OwnedPieces(const Site& site, Assets& assets) {
  ::Home::GetGangProfile::Res owned;
  // The best rank, not the present one, so a player who drops in rank keeps the pieces.
  const int bestRankId = assets.User().battlerank().bestrankid();
  *owned.mutable_iconid() = assets.Profile().iconid();
  AddUnlocked<::ProfileStamp::Store>(site, bestRankId, *owned.mutable_stampid());
  AddUnlocked<::ProfilePose::Store>(site, bestRankId, *owned.mutable_poseid());
  AddUnlocked<::ProfileFrame::Store>(site, bestRankId, *owned.mutable_framid());
  AddUnlocked<::ProfileBackground::Store>(site, bestRankId, *owned.mutable_backgroundid());
  return owned;
}

// One poster for each owned gang, which wears what it wears now.
void GetGangProfile(Call& call, const ::Home::GetGangProfile::Req&, ::Home::GetGangProfile::Res& answer) {
  const auto kept = call.store.Load<::Home::GetGangProfile::Res>(call.session.userId);
  Assets assets(call.store, call.site, call.session.userId);
  answer = OwnedPieces(call.site, assets);
  for (const ::common::Gangster& gang : assets.Gangs().gangster()) {
    // The account can have an entry for a gang that it doesn't own.
    if (gang.count() == 0) continue;
    auto& poster = *answer.add_gangprofile();
    const auto saved = std::ranges::find(kept.gangprofile(), gang.gangid(),
                                         [](const ::common::GangProfile& one) { return one.gang().id(); });
    // A gang without a stored poster gets a plain one, with the first pose and background.
    if (saved != kept.gangprofile().end()) {
      poster = *saved;
    } else {
      poster.mutable_poseinfo()->set_poseid(1);
      poster.mutable_poseinfo()->set_scale(1);
      // The bare call makes the message present with its default of 0, 0. The frame below is made
      // in the same way, and its id 0 means no frame.
      poster.mutable_poseinfo()->mutable_position();
      poster.mutable_backgroundinfo()->set_backgroundid(1);
      poster.mutable_frameinfo();
    }
    // Done for stored posters too. SetGangProfile stores no costume, so it is always read from the
    // gang here, and `costumeindex` has to lie within its costumes.
    poster.mutable_gang()->set_id(gang.gangid());
    *poster.mutable_gang()->mutable_costume() = gang.costume(gang.costumeindex());
  }
}

// Refuses NaN and both infinities, which a float in a request can hold.
void CheckFinite(std::initializer_list<float> numbers) {
  if (!std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); }))
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a poster with a number that isn't finite");
}

// Icons and stamps are different message types with the same fields for their place, hence the
// template.
template <class Sticker>
void CheckPlace(const Sticker& sticker) {
  CheckFinite(
      {sticker.position().x(), sticker.position().y(), sticker.scale().x(), sticker.scale().y(), sticker.rotation()});
}

void SetGangProfile(Call& call, const ::Home::SetGangProfile::Req& request, ::Home::SetGangProfile::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  if (!assets.FindGang(request.gangid())) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "the account lacks that gang");
  // The second test subtracts so that no sum of two sizes can overflow, and the first keeps the
  // difference from being negative. 300 icons leave room for 200 stamps.
  if (request.iconinfo_size() > MostStickers || request.stampinfo_size() > MostStickers - request.iconinfo_size())
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "too many stickers");

  const ::Home::GetGangProfile::Res owned = OwnedPieces(call.site, assets);
  const auto& pose = request.poseinfo();
  CheckFinite({pose.position().x(), pose.position().y(), pose.rotation(), pose.scale()});
  CheckOpen<::ProfilePose::Store>(call.site, pose.poseid(), owned.poseid());
  CheckOpen<::ProfileBackground::Store>(call.site, request.backgroundinfo().backgroundid(), owned.backgroundid());
  // A poster can do without a frame, but its pose and background are always looked up.
  if (request.frameinfo().frameid() != 0)
    CheckOpen<::ProfileFrame::Store>(call.site, request.frameinfo().frameid(), owned.framid());
  // Many stickers may show the same picture. The sets have each id looked up once, after the
  // loops.
  std::set<int> icons, stamps;
  for (const auto& sticker : request.iconinfo()) {
    CheckPlace(sticker);
    CheckFinite({sticker.value1(), sticker.value2(), sticker.value3()});
    icons.insert(sticker.iconid());
  }
  for (const auto& sticker : request.stampinfo()) {
    CheckPlace(sticker);
    stamps.insert(sticker.stampid());
  }
  for (const int id : icons) CheckOpen<::ProfileIcon::Store>(call.site, id, owned.iconid());
  for (const int id : stamps) CheckOpen<::ProfileStamp::Store>(call.site, id, owned.stampid());

  // Nothing has been changed up to here, so a refused request leaves the old poster whole. The
  // account's other posters are loaded and saved along with this one.
  auto kept = call.store.Load<::Home::GetGangProfile::Res>(call.session.userId);
  auto& posters = *kept.mutable_gangprofile();
  const auto held =
      std::ranges::find(posters, request.gangid(), [](const ::common::GangProfile& one) { return one.gang().id(); });
  ::common::GangProfile& poster = held == posters.end() ? *posters.Add() : *held;
  poster.mutable_gang()->set_id(request.gangid());
  *poster.mutable_poseinfo() = pose;
  *poster.mutable_backgroundinfo() = request.backgroundinfo();
  *poster.mutable_frameinfo() = request.frameinfo();
  *poster.mutable_iconinfo() = request.iconinfo();
  *poster.mutable_stampinfo() = request.stampinfo();
  // The owned pieces aren't put into the stored message, as OwnedPieces works them out at each
  // reading.
  call.store.Save(call.session.userId, kept);
}

const Domain profiles([](Handlers& handlers) {
  handlers.Add(Access::Player, ChangeProfile);
  handlers.Add(Access::Player, GetProfile);
  handlers.Add(Access::Player, GetGangProfile);
  handlers.Add(Access::Player, SetGangProfile);
});

}  // namespace
}  // namespace Qel::Serving
