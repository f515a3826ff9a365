/*
 * Simulates players of the home server's economy and reports what they own as benchmark counters.
 * A Regular has its own site, store and clock, and sends requests straight to the handlers through
 * Ask, where a refusal is an ordinary outcome that gives an empty optional. Matches are not played
 * but drawn at random and booked by BookScore, and Spend then turns the rewards into cards and
 * gangs. PlayADay moves the clock on between these steps.
 */
#include <benchmark/benchmark.h>

#include "engine/storage/Folders.h"
#include "proto/battle.pb.h"
#include "tests/proto/ReadRecord.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Chance.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Rewards.h"

namespace Qel::Serving {
namespace {

using namespace std::chrono_literals;

constexpr int MatchesADay = 5;
constexpr auto MatchPause = 2h;

// A player who plays five matches a day, and spends at once whatever there is to spend.
class Regular {
 public:
  Regular() {
    const std::string userCode = Ask<::Home::Register>("name: 'Mika'")->usercode();
    Ask<::Home::Login>("userCode: '" + userCode + "'");
    Ask<::Home::FinishBattleTutorial>();
  }

  void PlayADay() {
    Ask<::Home::GetPopup>();
    OpenPresents();
    Spend();
    for (int match = 0; match < MatchesADay; ++match) {
      Fight();
      site.clock.Advance(MatchPause);
      Spend();
    }
    // Five pauses of two hours have used up ten hours; the 14 added here bring the day to exactly
    // 24.
    site.clock.Advance(24h - MatchesADay * MatchPause);
  }

  int Cards() { return CountOwned(MyAssets().Cards().bullet()); }
  int Gangs() { return CountOwned(MyAssets().Gangs().gangster()); }
  double VaultsAMatch() const { return double(vaults) / matches; }

 private:
  // An entry with a count of zero is not owned, and several copies of one entry count once.
  static int CountOwned(const auto& list) {
    return int(std::ranges::count_if(list, [](const auto& owned) { return owned.count() > 0; }));
  }
  Assets MyAssets() { return {store, site, session.userId}; }

  // Nothing if the server refuses. `text` is the request in protobuf's text form.
  template <class Rpc>
  std::optional<typename Rpc::Res> Ask(const std::string& text = {}) {
    const auto request = ReadRecord<typename Rpc::Req>(text);
    typename Rpc::Res answer;
    Outbox outbox;
    Call call{{store, site, outbox}, games, voices, session};
    try {
      // The handler is found by the type of the request and runs inside a transaction. Only a
      // Refusal is caught; other exceptions reach the caller.
      store.Transact([&] { handlers.Find(Rpc::Req::descriptor())->run(call, request, answer); });
      return answer;
    } catch (const Refusal&) {
      return {};
    }
  }

  void Fight() {
    ::Battle::PlayerScore score;
    score.set_userid(session.userId);
    score.set_rank(int(DrawIndex(10)) + 1);
    // The first place earns 60,000 and the tenth 6,000, each with a random extra.
    score.set_dollar(int64_t(60'000 / score.rank() + DrawIndex(10'000)));
    auto& did = *score.mutable_battlescore();
    did.set_killcount(int(DrawIndex(3)));
    did.set_headshotcount(int(DrawIndex(4)));
    did.set_bulletusedcount(4);
    did.set_gangactionusedcount(4);
    did.set_atmdestroyedcount(3);
    Outbox outbox;
    Context context{store, site, outbox};
    const auto result = BookScore(context, score, true);
    vaults += result.rewardvault().vaultid_size() + result.rewardvault().overflowvaultid_size();
    ++matches;
  }

  void OpenPresents() {
    std::string ids;
    const auto waiting = Ask<::Home::GetPresent>();
    for (const auto& present : waiting->present()) ids += fmt::format("presentId: {} ", present.id());
    Ask<::Home::OpenPresent>(ids);
  }

  void Spend() {
    const auto missions = Ask<::Home::GetMission>();
    for (const auto& mission : missions->mission()) {
      // Each mission is asked for, finished or not, since a refusal is only an empty result that
      // is ignored here.
      Ask<::Home::GetMissionReward>(
          fmt::format("missionSeqNum: {} missionId: {}", mission.sequencenum(), mission.missionid()));
    }
    for (int slot = 0; slot < 3; ++slot) Ask<::Home::OpenVault>(fmt::format("vaultIndex: {}", slot));
    Ask<::Home::PlayBulletGacha>("gachaId: 1 buttonNo: 1");
    Ask<::Home::PlayBulletGacha>("gachaId: 2 buttonNo: 1");
    Ask<::Home::PlayGangGacha>("gachaId: 101 buttonNo: 1");
    // This loop and the two after it end at the first refusal, so they rely on the server refusing
    // once the tickets or credits run out.
    while (Ask<::Home::PlayBulletGacha>("gachaId: 4 buttonNo: 1 bill { billTicket { ticketId: 1 price: 1 } }"))
      continue;
    while (Ask<::Home::PlayGangGacha>("gachaId: 102 bill { billTicket { ticketId: 2 price: 1 } }")) continue;
    while (SpendCredits()) continue;
  }
  // On a gang and ten cards in turn.
  bool SpendCredits() {
    // While it saves for a gang it does not fall back to the cheaper cards. The turn changes only
    // after a success: 300 is followed by 270 and then by 300 again, and a refusal keeps the turn
    // for the next call.
    const bool done =
        savesForAGang
            ? Ask<::Home::PlayGangGacha>("gachaId: 102 buttonNo: 1 bill { billCredit { price { free: 300 } } }")
                  .has_value()
            : Ask<::Home::PlayBulletGacha>("gachaId: 3 buttonNo: 1 bill { billCredit { price { free: 270 } } }")
                  .has_value();
    if (done) savesForAGang = !savesForAGang;
    return done;
  }

  // Must stay before the store, which is built with this site's clock.
  Site site{.masterData = Folders::Program() / "masterdata", .language = "jp", .clock = Clock(true)};
  Store store{{}, site.clock};
  GamesService games;
  VoiceService voices;
  Session session;
  const Handlers handlers = Domain::Collect();
  int matches = 0;
  int vaults = 0;
  bool savesForAGang = true;
};

// What a player owns after a day, a week and a month. The time that it takes says nothing.
void AMonthOfPlay(benchmark::State& state) {
  constexpr int Players = 20;
  for (auto _ : state) {
    for (int player = 0; player < Players; ++player) {
      Regular regular;
      for (int day = 1; day <= 30; ++day) {
        regular.PlayADay();
        if (day != 1 && day != 7 && day != 30) continue;
        // Each player adds a twentieth, so the counters end as averages over the 20 players.
        state.counters[fmt::format("cards{:02}", day)] += double(regular.Cards()) / Players;
        state.counters[fmt::format("gangs{:02}", day)] += double(regular.Gangs()) / Players;
      }
      state.counters["vaultsAMatch"] += regular.VaultsAMatch() / Players;
    }
  }
}
// One iteration, because the counters are added up: a second one would double them.
BENCHMARK(AMonthOfPlay)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Qel::Serving
