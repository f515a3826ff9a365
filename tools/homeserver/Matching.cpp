#include "tools/homeserver/Matching.h"

#include <set>

#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleRuleSet.pb.h"
#include "proto/tables/LockedService.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ParamClient.pb.h"
#include "proto/tables/StageData.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Matches.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Teams.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

using namespace std::chrono_literals;
using Ticket = Group<::Battle::MatchingTicket>;

constexpr int CurrentMatch = 1;  // of both modes
constexpr int CurrentSeason = 1;
constexpr int FreeMatchService = 1;
constexpr int64_t LargestTicketId = 1'000'000'000;
constexpr Clock::Duration SearchInterval = 250ms;

std::vector<int64_t> Users(const ::Battle::MatchingTicket& ticket) {
  return {ticket.userid().begin(), ticket.userid().end()};
}

::enm::MatchingMode SearchModeOf(::enm::BattleMode mode) {
  return mode == ::enm::BATTLE_MODE_FREE ? ::enm::MATCHING_MODE_FREE : ::enm::MATCHING_MODE_RANK;
}

void Save(Store& store, const Ticket& ticket) { store.Save(ticket, Users(ticket.record)); }
void Remove(Store& store, const Ticket& ticket) { store.Save(ticket, {}); }

void GetCurrentMatch(Call& call, const ::Home::GetCurrentMatch::Req&, ::Home::GetCurrentMatch::Res& answer) {
  const int ruleSetId = Rows<::BattleRuleSet::Store>(call.site).front().id();
  answer.mutable_rankmatch()->set_rankmatchid(CurrentMatch);
  answer.mutable_rankmatch()->set_rulesetid(ruleSetId);
  auto& season = *answer.mutable_rankmatch()->mutable_seasoninfo();
  season.set_id(CurrentSeason);
  season.set_bannerurl("${BASE_URL}banner/season.png");
  season.set_infourl(Texts(call.site).Get("SEASON_URL"));
  answer.mutable_freematch()->set_freematchid(CurrentMatch);
  answer.mutable_freematch()->set_rulesetid(ruleSetId);
  Assets assets(call.store, call.site, call.session.userId);
  const int64_t earned = assets.User().battledollar().dailydollar();
  answer.set_availabledollar(std::max<int64_t>(0, assets.License().dailybattledollerlimit() - earned));
}

void StartMatching(Call& call, const ::Home::StartMatching::Req& request, ::Home::StartMatching::Res& answer) {
  const int64_t userId = call.session.userId;
  const bool isFree = request.battlemode() == ::enm::BATTLE_MODE_FREE;
  if (!call.site.battleServers)
    throw Refusal(::enm::ERROR_MATCHING_INVALID_OPERATION, "this home server hosts no matches");
  const auto ticket = call.store.GroupOf<::Battle::MatchingTicket>(userId);
  // The operator's match has taken the player while this call was on its way.
  if (ticket && !ticket->record.gamesessionid().empty()) {
    answer.set_matchingmode(SearchModeOf(ticket->record.battlemode()));
    answer.set_matchingticket(std::to_string(ticket->id));
    return;
  }
  if (ticket || call.store.GroupOf<::Home::GetTeam::Res>(userId))
    throw Refusal(::enm::ERROR_MATCHING_INVALID_OPERATION, "the player is in a team or searches already");
  CheckMatch(call, request.battlemode(), request.battlematchid());
  if (isFree && Assets(call.store, call.site, userId).FreeVaultSlots() == 0)
    throw Refusal(::enm::ERROR_VAULT_SLOT_FULL, "a free match needs a free vault slot");
  answer.set_matchingmode(SearchModeOf(request.battlemode()));
  answer.set_matchingticket(OpenTicket(call, request.battlemode(), std::array{userId}, 0));
}

void StopMatching(Call& call, const ::Home::StopMatching::Req& request, ::Home::StopMatching::Res&) {
  const auto ticket = call.store.GroupOf<::Battle::MatchingTicket>(call.session.userId);
  if (!ticket || std::to_string(ticket->id) != request.matchingticket())
    throw Refusal(::enm::ERROR_MATCHING_DELETED, "there is no such search");
  if (!ticket->record.gamesessionid().empty())
    throw Refusal(::enm::ERROR_MATCHING_INVALID_OPERATION, "the match is found already");
  LeaveSearch(call, call.session.userId);
}

Clock::Duration Seconds(float seconds) {
  return std::chrono::duration_cast<Clock::Duration>(std::chrono::duration<float>(seconds));
}

// The others who search for the same, in the order in which they came.
std::vector<Ticket> TicketsLike(Context& context, const ::Battle::MatchingTicket& one) {
  std::vector<Ticket> tickets;
  for (const int64_t id : context.store.GroupIds(one)) {
    const Ticket ticket = *context.store.FindGroup<::Battle::MatchingTicket>(id);
    const bool isLike = ticket.record.battlemode() == one.battlemode() && ticket.record.gamesessionid().empty();
    if (isLike) tickets.push_back(ticket);
  }
  std::ranges::sort(tickets, {}, [](const Ticket& ticket) { return ticket.record.startdate(); });
  return tickets;
}

bool DoesEverybodySearch(const Site& site, std::span<const Ticket> tickets) {
  std::set<int64_t> searching;
  for (const Ticket& ticket : tickets) searching.insert(ticket.record.userid().begin(), ticket.record.userid().end());
  return std::ranges::includes(searching, site.connected);
}

// A match that begins now takes in everybody who searches for it. It waits for others to come, and for the clients of a
// team, whose screen has to open first.
bool IsTimeToStart(const Site& site, const ::Battle::MatchingTicket& ticket, std::span<const Ticket> tickets) {
  const auto tuning = Tuning(site, "MATCHING_01");
  const auto hasSearched = [&](const ::Battle::MatchingTicket& one, float seconds) {
    const Clock::Duration passed = site.clock.Now() - Clock::Duration(one.startdate());
    return passed >= Seconds(seconds) || passed.count() < 0;  // the clock may go back
  };
  const bool isReady = std::ranges::all_of(tickets, [&](const Ticket& one) {
    return one.record.teamid() == 0 || hasSearched(one.record, tuning.param02());
  });
  return isReady && (hasSearched(ticket, tuning.param01()) || DoesEverybodySearch(site, tickets));
}

::StageData::Item StageOfMatches(const Site& site) {
  return RowOf<::StageData::Store>(site, int64_t(ClientTuning(site, "OFFLINE_BATTLE").param01()));
}

// Tells the players that their match is found, and that nobody can cancel the search any more.
void TellOfMatch(Context& context, const Ticket& ticket) {
  ::Push push;
  push.mutable_matchingsucceeded()->set_matchingticket(std::to_string(ticket.id));
  for (const int64_t userId : ticket.record.userid()) context.outbox.Push(userId, push);
}

// Those who find no place go on searching.
void StartMatch(Context& context, std::vector<Ticket> tickets) {
  const auto stage = StageOfMatches(context.site);
  int places = stage.teamnum() * stage.playernum();
  std::erase_if(tickets, [&](const Ticket& ticket) {
    const bool hasPlace = ticket.record.userid_size() <= places;
    if (hasPlace) places -= ticket.record.userid_size();
    return !hasPlace;
  });
  std::vector<Seat> seats;
  for (const Ticket& ticket : tickets) {
    const int mates = ticket.record.userid_size();
    for (const int64_t userId : ticket.record.userid())
      seats.push_back({.userId = userId, .teamNo = mates > 1 ? ticket.record.teamid() : 0});
  }
  Match match = SeatPlayers(context.store, context.site, seats, stage.id(), tickets.front().record.battlemode());
  for (Ticket& ticket : tickets) {
    ticket.record.set_gamesessionid(match.initInfo.battleid());
    ticket.due = context.site.clock.Now() + SearchInterval;
    Save(context.store, ticket);
    TellOfMatch(context, ticket);
  }
  context.outbox.Start(std::move(match));
}

// Sends the players to their battle server once it is open, unless it has failed. Who has lost the connection for a
// moment is sent there after it.
void SendToMatch(Context& context, Ticket& ticket) {
  BattleServers* servers = context.site.battleServers;
  const Match* match = servers ? servers->Find(ticket.record.gamesessionid()) : nullptr;
  const std::string id = std::to_string(ticket.id);
  const std::vector<int64_t> userIds = Users(ticket.record);
  ticket.record.clear_userid();
  for (const int64_t userId : userIds) {
    ::Push push;
    if (!match) {
      push.mutable_matchingfailed()->set_matchingticket(id);
      GiveUpSeat(context.store, userId, ticket.record.gamesessionid());
    } else if (match->isOpen && !context.store.GroupOf<::Battle::Absence>(userId)) {
      push = match->invitations.at(userId);
      push.mutable_matchingcompleted()->set_matchingticket(id);
    } else {
      ticket.record.add_userid(userId);
      continue;
    }
    context.outbox.Push(userId, push);
  }
  ticket.due = NextLook(context.site);
  Save(context.store, ticket);
}

void Search(Context& context, Ticket& ticket) {
  if (!ticket.record.gamesessionid().empty()) return SendToMatch(context, ticket);
  std::vector<Ticket> tickets = TicketsLike(context, ticket.record);
  if (IsTimeToStart(context.site, ticket.record, tickets)) return StartMatch(context, std::move(tickets));
  ticket.due = context.site.clock.Now() + SearchInterval;
  Save(context.store, ticket);
}

// Sends those who search, or are on the way to another match, to this one instead. Their screen is open already. Who
// has no seat in this one stays where they are.
void Redirect(Context& context, Ticket ticket, const Match& match, Clock::Duration due) {
  Ticket others = ticket;
  others.id = context.store.FreeGroupId(ticket.record, LargestTicketId);
  others.record.clear_userid();
  const std::vector<int64_t> travellers = Users(ticket.record);
  ticket.record.clear_userid();
  for (const int64_t userId : travellers)
    (match.invitations.contains(userId) ? ticket : others).record.add_userid(userId);
  if (ticket.record.gamesessionid().empty()) TellOfMatch(context, ticket);
  ticket.record.set_gamesessionid(match.initInfo.battleid());
  ticket.due = due;
  Save(context.store, ticket);
  Save(context.store, others);
}

const Domain matching([](Handlers& handlers) {
  handlers.Add(Access::Player, GetCurrentMatch);
  handlers.Add(Access::Player, StartMatching);
  handlers.Add(Access::Player, StopMatching);
  handlers.AddStep(Search);
});

}  // namespace

void CheckMatch(Call& call, ::enm::BattleMode mode, int matchId) {
  // Match 0 stands for the current one.
  if ((mode != ::enm::BATTLE_MODE_RANK && mode != ::enm::BATTLE_MODE_FREE) || matchId < 0 || matchId > CurrentMatch)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such match");
  if (mode == ::enm::BATTLE_MODE_RANK) return;
  const auto lock = FindRow<::LockedService::Store>(call.site, FreeMatchService);
  const int best = call.store.Load<::common::User>(call.session.userId).battlerank().bestrankid();
  if (lock && best < lock->battlerank()) throw Refusal(::enm::ERROR_PERMISSION, "free matches need a higher rank");
}

std::string OpenTicket(Context& context, ::enm::BattleMode mode, std::span<const int64_t> userIds, int teamId) {
  Ticket ticket{.id = context.store.FreeGroupId(::Battle::MatchingTicket(), LargestTicketId),
                .due = context.site.clock.Now()};
  ticket.record.set_battlemode(mode);
  ticket.record.set_startdate(ticket.due.count());
  ticket.record.set_teamid(teamId);
  for (const int64_t userId : userIds) {
    LeaveSearch(context, userId);
    ticket.record.add_userid(userId);
  }
  Save(context.store, ticket);
  return std::to_string(ticket.id);
}

void OpenTicket(Context& context, const Match& match) {
  Ticket ticket{.id = context.store.FreeGroupId(::Battle::MatchingTicket(), LargestTicketId),
                .due = context.site.clock.Now() + Seconds(Tuning(context.site, "MATCHING_01").param02())};
  ticket.record.set_battlemode(match.initInfo.battlemode());
  ticket.record.set_gamesessionid(match.initInfo.battleid());
  const ::Push push = StartOfSearch(ticket.record.battlemode(), std::to_string(ticket.id), /*teamId=*/0);
  for (const auto& [userId, invitation] : match.invitations) {
    StartTeamAbsence(context, userId);  // a countdown would lead into a second match
    if (const auto former = context.store.GroupOf<::Battle::MatchingTicket>(userId)) {
      Redirect(context, *former, match, ticket.due);
      continue;
    }
    ticket.record.add_userid(userId);
    context.outbox.Push(userId, push);
  }
  Save(context.store, ticket);
}

::Push StartOfSearch(::enm::BattleMode mode, const std::string& ticket, int teamId) {
  ::Push push;
  auto& start = *push.mutable_teammatchingstarted();
  start.set_teamid(teamId);
  start.set_matchingmode(SearchModeOf(mode));
  start.set_matchingticket(ticket);
  return push;
}

void RemindOfMatch(Context& context, int64_t userId) {
  const auto ticket = context.store.GroupOf<::Battle::MatchingTicket>(userId);
  if (!ticket) return;
  const auto& search = ticket->record;
  context.outbox.Push(userId, StartOfSearch(search.battlemode(), std::to_string(ticket->id), search.teamid()));
}

void LeaveSearch(Context& context, int64_t userId) {
  const auto ticket = context.store.GroupOf<::Battle::MatchingTicket>(userId);
  if (!ticket || !ticket->record.gamesessionid().empty()) return;
  Remove(context.store, *ticket);
  ::Push push;
  push.mutable_matchingcanceled()->set_matchingticket(std::to_string(ticket->id));
  // Who leaves the team just as its search begins is told of the search, and has to hear that it has ended.
  const bool isTeams = ticket->record.teamid() != 0;
  for (const int64_t member : ticket->record.userid()) {
    if (member != userId || isTeams) context.outbox.Push(member, push);
  }
}

}  // namespace Qel::Serving
