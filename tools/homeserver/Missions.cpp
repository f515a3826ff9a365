/*
 * Keeps each player's missions: begins and ends them by day and week, adds to their progress, and
 * hands out their rewards. Calls and counters alike build a MissionList, which loads the stored
 * missions and renews them in memory; changes last only if Save follows them. Progress comes in
 * through Count, which marks a mission complete, and GetMissionReward then pays for it and puts
 * its follower, if it has one, in its place. Two lists of the same player must not be changed side
 * by side, since the later Save overwrites the earlier.
 */
#include "tools/homeserver/Missions.h"

#include <array>
#include <span>

#include "proto/account.pb.h"
#include "proto/tables/MissionData.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Chance.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/RowReward.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

constexpr int RandomMissions = 2;                        // of each day
constexpr int64_t SecondsToCollect = 7 * SecondsOfADay;  // after the end of a completed mission

// The missions of one player. Loading them begins those of a new day or week, and ends the old ones.
class MissionList {
 public:
  // Renew runs in the body because it needs the rows as well as the kept missions. It changes only
  // the copy in memory, so a caller that doesn't save leaves the store as it was, and the next
  // list renews again.
  MissionList(Context& context, int64_t userId)
      : store(context.store),
        site(context.site),
        userId(userId),
        rows(Rows<::MissionData::Store>(site)),
        kept(store.Load<::Account::Missions>(userId)) {
    Renew();
  }
  void Save() { store.Save(userId, kept); }

  ::Account::Missions& Kept() { return kept; }
  // Null if the tables don't have it any more. Those of the missions that are kept are there.
  const ::MissionData::Item* FindRow(int missionId) const {
    const auto row = std::ranges::find(rows, missionId, &::MissionData::Item::id);
    return row == rows.end() ? nullptr : &*row;
  }
  // Dereferences without a check. That holds because Renew first drops the missions whose row is
  // gone, and new ones are begun only from rows.
  const ::MissionData::Item& RowOf(const ::common::Mission& mission) const { return *FindRow(mission.missionid()); }
  // Refuses the call if the player has no such mission.
  ::common::Mission& Find(int64_t sequenceNum, int missionId, ::enm::Result refusal = ::enm::ERROR_DATA_MISMATCH) {
    // Both numbers must match. The sequence number alone tells two runs of the same mission apart,
    // such as yesterday's completed one and today's.
    for (auto& mission : *kept.mutable_mission()) {
      if (mission.sequencenum() == sequenceNum && mission.missionid() == missionId) return mission;
    }
    throw Refusal(refusal, "there is no such mission any more");
  }

  ::common::Mission Begin(const ::MissionData::Item& row) {
    ::common::Mission mission;
    mission.set_missionid(row.id());
    // Sequence numbers only grow and are not used twice for a player: after 7 comes 8, even if 7
    // has been removed.
    mission.set_sequencenum(kept.lastsequencenum() + 1);
    mission.set_isnew(true);
    // The end is the start of the next day or week, so kept.day and kept.week must already be
    // those of today. A mission of neither list keeps 0, which stands for no end.
    if (row.listtype() == ::common::Mission::LIST_DAILY) mission.set_enddate(StartOfDay(kept.day() + 1));
    if (row.listtype() == ::common::Mission::LIST_WEEKLY)
      mission.set_enddate(StartOfDay(FirstDayOfWeek(kept.week() + 1)));
    kept.set_lastsequencenum(mission.sequencenum());
    return mission;
  }
  // The mission must be in the list, since erasing the end iterator is undefined. References to
  // kept missions may be invalid afterwards.
  void Remove(const ::common::Mission& mission) {
    auto& missions = *kept.mutable_mission();
    missions.erase(std::ranges::find(missions, mission.sequencenum(), &::common::Mission::sequencenum));
  }
  // Whether the player already has the icon that it brings.
  bool IsOver(const ::MissionData::Item& row) const {
    // Reads the profile from the store, so an icon that was given but not saved yet doesn't count.
    // Rows without an icon are never over.
    return row.icon() != 0 && std::ranges::count(store.Load<::Home::GetProfile::Res>(userId).iconid(), row.icon()) > 0;
  }
  // Some of the random missions that the player doesn't have, at most `count`.
  std::vector<::MissionData::Item> DrawRandom(size_t count) const {
    std::vector<::MissionData::Item> drawn;
    for (const auto& row : rows) {
      // A mission past its end doesn't count as held, so one that only waits to be collected can
      // be drawn again.
      const bool isHeld = std::ranges::any_of(kept.mission(), [&](const ::common::Mission& mission) {
        return mission.missionid() == row.id() && site.clock.UnixTime() < mission.enddate();
      });
      // Collects all candidates, then the loop below erases drawn ones until `count` are left: of
      // five candidates for two places, three go. With fewer candidates than places, all are
      // returned.
      if (row.datatype() == ::common::Mission::DATA_RANDOM && !isHeld) drawn.push_back(row);
    }
    while (drawn.size() > count) drawn.erase(drawn.begin() + static_cast<ptrdiff_t>(DrawIndex(drawn.size())));
    return drawn;
  }

 private:
  // Weeks begin on Mondays. Day 0 was a Thursday.
  static int64_t WeekOf(int64_t day) { return (day + 3) / 7; }
  // The inverse of WeekOf for Mondays. Day 4 was the first Monday: WeekOf(4) is 7 / 7 = 1, and the
  // first day of week 1 is 7 - 3 = 4. Day 10, a Sunday, is still in week 1, and day 11 begins week
  // 2.
  static int64_t FirstDayOfWeek(int64_t week) { return week * 7 - 3; }

  void Renew() {
    const int64_t today = DayOf(site.clock.UnixTime());
    // Must come first: BeginAll reads the row of each kept mission without checking for null.
    DropIf([](const ::common::Mission&, const ::MissionData::Item* row) { return !row; });
    // Day 0 means that nothing was ever kept for this player, so the tutorial begins just once.
    // This must be asked before the day is set below.
    if (kept.day() == 0) BeginAll(::common::Mission::LIST_TUTORIAL);
    if (kept.week() != WeekOf(today)) {
      // Set before BeginAll, because Begin works out the end of a weekly mission from it. The same
      // goes for the day below.
      kept.set_week(WeekOf(today));
      BeginAll(::common::Mission::LIST_WEEKLY);
    }
    if (kept.day() != today) {
      kept.set_day(today);
      kept.set_changecount(0);
      // Lets each action of DoMissionAction count again today.
      kept.clear_action();
      BeginAll(::common::Mission::LIST_DAILY);
      // Drawn after BeginAll has dropped the old daily missions, so that those which ended
      // uncompleted are no longer in the list.
      for (const auto& row : DrawRandom(RandomMissions)) *kept.add_mission() = Begin(row);
    }
  }
  void DropIf(const std::function<bool(const ::common::Mission& mission, const ::MissionData::Item* row)>& isOver) {
    auto& missions = *kept.mutable_mission();
    for (auto mission = missions.begin(); mission != missions.end();)
      mission = isOver(*mission, FindRow(mission->missionid())) ? missions.erase(mission) : std::next(mission);
  }
  // What the player has earned can still be collected.
  bool CanBeCollected(const ::common::Mission& mission) const {
    // A daily mission completed on day 99 ends at the start of day 100 and stays until the start
    // of day 107. This is asked only when its list begins anew, so missions of a running list are
    // not affected.
    return mission.state() == ::common::Mission::COMPLETE &&
           site.clock.UnixTime() < mission.enddate() + SecondsToCollect;
  }
  // Ends a list, and begins all of its missions but random ones, those that are over, and those that follow others.
  void BeginAll(::common::Mission::ListType list) {
    DropIf([this, list](const ::common::Mission& mission, const ::MissionData::Item* row) {
      // Progress that was not completed is lost here, while completed missions stay beside the new
      // ones until their time is up.
      return row->listtype() == list && !CanBeCollected(mission);
    });
    for (const auto& row : rows) {
      if (row.listtype() != list || row.datatype() == ::common::Mission::DATA_RANDOM || IsOver(row)) continue;
      // A mission that brings an icon is not begun twice, as the icon can be had only once. Others
      // begin anew even if a completed run still waits.
      const bool isHeld = std::ranges::count(kept.mission(), row.id(), &::common::Mission::missionid) > 0;
      if (isHeld && row.icon() != 0) continue;  // it waits to be collected
      // A follower is left out until GetMissionReward begins it, so a daily chain starts from its
      // first mission again each day. If the icon of the one before is already there, that one is
      // over and the follower may begin here.
      const bool follows = std::ranges::any_of(
          rows, [&](const ::MissionData::Item& other) { return other.next() == row.id() && !IsOver(other); });
      if (!follows) *kept.add_mission() = Begin(row);
    }
  }

  Store& store;
  const Site& site;
  const int64_t userId;
  // FindRow and RowOf hand out pointers and references into this vector. They stay valid as long
  // as the list lives, also when kept missions are replaced or removed. `site` must be declared
  // before it, as it is loaded from there.
  const std::vector<::MissionData::Item> rows;
  ::Account::Missions kept;
};

::common::Reward RewardOfMission(const Site& site, const ::MissionData::Item& row) {
  // An icon takes the place of any other reward: the remaining columns are not read for such a
  // row.
  if (row.icon() == 0) return RewardOf(site, row);
  ::common::Reward reward;
  reward.set_icon(row.icon());
  reward.set_caption("×1");
  return reward;
}

// The mission with all that the client shows of it.
::common::Mission Describe(const Site& site, const Texts& texts, const ::MissionData::Item& row,
                           ::common::Mission mission) {
  // Works on a copy, so titles, captions and rewards go to the client but are not stored with the
  // mission. They are looked up afresh for each answer.
  mission.set_datatype(static_cast<::common::Mission::DataType>(row.datatype()));
  mission.set_listtype(static_cast<::common::Mission::ListType>(row.listtype()));
  mission.set_display(row.id());
  mission.set_title(texts.Get(row.title()));
  mission.set_caption(texts.Get(row.caption(), row.amount()));
  *mission.mutable_reward() = RewardOfMission(site, row);
  // Missions without an end, whose date is 0, show none, and a target of 1 needs no counter.
  mission.set_displayenddate(mission.enddate() > 0);
  mission.set_displaycount(row.amount() > 1);
  mission.set_targetvalue(row.amount());
  mission.set_onlyvip(row.onlyvip());
  mission.set_buttonchangerandom(row.datatype() == ::common::Mission::DATA_RANDOM);
  return mission;
}

// Takes all targets at once, so that a whole match costs one load and one save.
void Count(Context& context, int64_t userId, std::span<const std::pair<MissionTarget, int64_t>> done) {
  MissionList list(context, userId);
  for (auto& mission : *list.Kept().mutable_mission()) {
    const ::MissionData::Item& row = list.RowOf(mission);
    for (const auto& [target, amount] : done) {
      if (row.target() != static_cast<int>(target) || amount <= 0) continue;
      // Stops at the target: with 8 of 10 done, 5 more give min(10, 13) = 10, and the mission is
      // complete. The sum is taken in 64 bits, so a large amount can't overflow before it is cut
      // to an int.
      mission.set_currentvalue(int(std::min<int64_t>(row.amount(), mission.currentvalue() + amount)));
      if (mission.currentvalue() >= row.amount()) mission.set_state(::common::Mission::COMPLETE);
    }
  }
  list.Save();
}

void GetMission(Call& call, const ::Home::GetMission::Req&, ::Home::GetMission::Res& answer) {
  MissionList list(call, call.session.userId);
  const Texts texts(call.site);
  for (auto& mission : *list.Kept().mutable_mission()) {
    *answer.add_mission() = Describe(call.site, texts, list.RowOf(mission), mission);
    // Cleared after the copy for the answer was made, so the client sees the mission as new just
    // once.
    mission.set_isnew(false);
  }
  answer.mutable_randominfo()->set_changecount(list.Kept().changecount());
  answer.mutable_randominfo()->set_lastupdatedata(list.Kept().lastchange());
  list.Save();
}

void GetMissionReward(Call& call, const ::Home::GetMissionReward::Req& request, ::Home::GetMissionReward::Res& answer) {
  MissionList list(call, call.session.userId);
  ::common::Mission& mission = list.Find(request.missionseqnum(), request.missionid());
  // Every refusal comes before the first save, so a refused call leaves reward and mission as they
  // were.
  if (mission.state() != ::common::Mission::COMPLETE)
    throw Refusal(::enm::ERROR_DATA_MISMATCH, "that mission isn't completed");
  // Refers to the list's rows and not to the mission, so it still holds when the mission is
  // replaced below.
  const ::MissionData::Item& row = list.RowOf(mission);
  Assets assets(call.store, call.site, call.session.userId);
  if (row.onlyvip() && !assets.IsVip()) throw Refusal(::enm::ERROR_PERMISSION, "that mission is for members");
  if (!assets.Give(RewardOfMission(call.site, row)))
    throw Refusal(::enm::ERROR_VAULT_SLOT_FULL, "no vault slot is free");
  *answer.mutable_reward() = assets.Totals();
  // Saved before IsOver is asked below, since that looks only at what is stored.
  assets.Save();

  if (const auto* next = list.FindRow(row.next()); next && !list.IsOver(*next)) {
    // Overwrites the collected mission in place. The follower has a new sequence number, so a
    // repeated request for the old one finds nothing and is refused. Its end comes from today,
    // even if the collected mission was of an earlier day.
    mission = list.Begin(*next);
    *answer.add_mission() = Describe(call.site, Texts(call.site), *next, mission);
  } else {
    list.Remove(mission);
  }
  list.Save();
}

void ChangeRandomMission(Call& call, const ::Home::ChangeRandomMission::Req& request,
                         ::Home::ChangeRandomMission::Res& answer) {
  MissionList list(call, call.session.userId);
  // The player may still see the missions of yesterday.
  ::common::Mission& mission = list.Find(request.missionseqnum(), request.missionid(), ::enm::ERROR_PASSED_DATE);
  const bool isRandom = list.RowOf(mission).datatype() == ::common::Mission::DATA_RANDOM;
  // The mission to be changed is still held at this point, so it can't be drawn as its own
  // replacement.
  const auto others = list.DrawRandom(1);
  // A completed mission must be collected and not changed. The count starts at 0 each day: with a
  // limit of 3, the changes at counts 0, 1 and 2 pass, and the fourth is refused.
  if (!isRandom || mission.state() == ::common::Mission::COMPLETE || others.empty() ||
      float(list.Kept().changecount()) >= Tuning(call.site, "MISSION_01").param01()) {
    throw Refusal(::enm::ERROR_DATA_MISMATCH, "that mission can't be changed");
  }
  mission = list.Begin(others[0]);
  list.Kept().set_changecount(list.Kept().changecount() + 1);
  list.Kept().set_lastchange(call.site.clock.UnixTime());
  *answer.mutable_mission() = Describe(call.site, Texts(call.site), list.RowOf(mission), mission);
  list.Save();
}

// Each kind of action counts once a day.
void DoMissionAction(Call& call, const ::Home::DoMissionAction::Req& request, ::Home::DoMissionAction::Res&) {
  const auto target = static_cast<MissionTarget>(request.missiontargettype());
  // Accepts only the targets from 41 to 44. What the server counts itself can't be reported by the
  // client.
  if (target < MissionTarget::OfficialPage || target > MissionTarget::GangPage)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that is not for the client to count");
  MissionList list(call, call.session.userId);
  // A repeated action is no error: the call succeeds and counts nothing.
  if (std::ranges::count(list.Kept().action(), request.missiontargettype()) > 0) return;
  list.Kept().add_action(request.missiontargettype());
  // Must be saved before CountMission, which loads a list of its own. Saving this one afterwards
  // would undo the progress.
  list.Save();
  CountMission(call, call.session.userId, target);
}

const Domain missions([](Handlers& handlers) {
  handlers.Add(Access::Player, GetMission);
  handlers.Add(Access::Player, GetMissionReward);
  handlers.Add(Access::Player, ChangeRandomMission);
  handlers.Add(Access::Player, DoMissionAction);
});

}  // namespace

void CountMission(Context& context, int64_t userId, MissionTarget target, int64_t amount) {
  // The temporary array lives until Count returns, so the span over it stays valid.
  Count(context, userId, std::array{std::pair(target, amount)});
}

void CountMatch(Context& context, const ::Battle::PlayerScore& score) {
  const ::Battle::PlayerScore::BattleScore& did = score.battlescore();
  // Entries that are 0 may stay in the list, since Count skips them.
  const std::pair<MissionTarget, int64_t> done[] = {
      {MissionTarget::Match, 1},
      {MissionTarget::HeadShot, did.headshotcount()},
      {MissionTarget::Dodge, did.dodgecount()},
      {MissionTarget::Damage, did.totaldodamage()},
      {MissionTarget::Dollar, score.dollar()},
      {MissionTarget::MeleeAttack, did.meleeattackcount()},
      {MissionTarget::DroppedDollar, did.enemydroppedgold()},
      {MissionTarget::CardUse, did.bulletusedcount()},
      {MissionTarget::KnockOut, did.killcount()},
      {MissionTarget::BestPlayer, score.mvp() ? 1 : 0},
      {MissionTarget::Recovery, did.totalrecovery()},
      {MissionTarget::GangAction, did.gangactionusedcount()},
      {MissionTarget::SpecialSkill, did.gangskillusedcount()},
      {MissionTarget::Distance, did.moveddistance()},
      {MissionTarget::Machine, did.atmdestroyedcount()},
      {MissionTarget::Truck, did.transportcardestroyedcount()},
      {MissionTarget::Chat, did.chatcount()},
      {MissionTarget::Emotion, did.emotioncount()},
  };
  Count(context, score.userid(), done);
}

int CountMissionRewards(Context& context, int64_t userId) {
  // Not saved: this only looks, and the next list that is saved does the same renewal.
  MissionList list(context, userId);
  const bool isMember = Assets(context.store, context.site, userId).IsVip();
  return int(std::ranges::count_if(list.Kept().mission(), [&](const ::common::Mission& mission) {
    return mission.state() == ::common::Mission::COMPLETE && (isMember || !list.RowOf(mission).onlyvip());
  }));
}

}  // namespace Qel::Serving
