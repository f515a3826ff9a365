/*
 * Tests the user's manager and data store against a home server: start and reboot, login, account
 * storage, health checks, fetched lists, payments and rewards. Most tests first enter, which sets
 * the manager up, logs in to the server and hands the user over, because the data they use belongs
 * to a logged-in user. They then load the lists they need, act, and read the same shared user and
 * lists back. Faults injected into the server show what remains after a refused request.
 */
#include "engine/net/Reachability.h"
#include "engine/task/Combine.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/user/AccountRecords.h"
#include "online/user/IHomeSystem.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "shell/storage/HomeStorage.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace testing;

// Stands in for a manager that the home sets up. The count rises before the wait of three frames,
// so a test can catch one setup under way and see whether the next has begun. A failing one throws
// and stays unready.
struct HomeSystem : Component, IHomeSystem {
  Task<> Setup() override {
    ++setups;
    co_await NextFrame(3);
    if (fails) throw std::runtime_error("no badges");
    ready = true;
  }
  bool IsReady() const override { return ready; }

  bool ready = false;
  bool fails = false;
  int setups = 0;
};

class UserTest : public HomeTest {
 protected:
  void SetUpManager() {
    // Setup is not awaited; readiness is polled frame by frame instead.
    manager->Setup();
    RunUntil([&] { return manager->IsReady(); });
  }
  void Enter() {
    SetUpManager();
    LogIn();
    manager->LogIn(user);
  }
  void LoadTables() { ASSERT_TRUE(Await(MasterDataHelper::I()->Load(LoadSets::Battle(), {.throws = true}))); }
  void HoldTickets(int32_t id, int32_t count) {
    // The list must be loaded first, since an unloaded one gives a null entry instead of creating
    // it.
    Await(data->Ticket->Load(false));
    const auto ticket = data->Ticket->GetOrCreate(id);
    // The id is written by hand, so the entry is right whether it was found or newly made.
    ticket->set_id(id);
    ticket->set_count(count);
  }

  Ref<UserManager> manager = SceneObject::Create("UserManager")->Add<UserManager>();
  Ref<UserData> data = SceneObject::Create("UserData")->Add<UserData>();
};

TEST_F(UserTest, TheHomesManagersAreSetUpInTurnAndOnceARun) {
  // The systems hang below the manager's own object, which is how they come to be part of its
  // setup.
  const auto add = [&] { return SceneObject::Create("System", manager->object)->Add<HomeSystem>(); };
  const Ref<HomeSystem> done = add(), failing = add(), last = add();
  // The first is ready from the start and so is not set up at all: its count stays 0.
  done->ready = failing->fails = true;
  manager->Setup();
  // Stops while the failing system is still in its wait. The last one must not have begun by then,
  // which shows that they do not run side by side.
  RunUntil([&] { return failing->setups > 0; });
  EXPECT_EQ(last->setups, 0);
  RunUntil([&] { return manager->IsReady(); });
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("no badges")));

  Await(HomeRequest::I()->PrepareReboot());
  SetUpManager();
  // The counts are the same as before the reboot, so neither the finished system nor the failed
  // one is set up a second time.
  EXPECT_THAT((std::array{done->setups, failing->setups, last->setups}), ElementsAre(0, 1, 1));
}

TEST_F(UserTest, ARebootForgetsTheUserAndKeepsTheAccountAndTheNews) {
  Enter();
  Await(manager->CreatedUser(userCode, manager->UserId()));
  // Loads one list of each kind beforehand, so the checks after the reboot tell what was dropped
  // from what was never there.
  Await(All(data->Gang->Load(false), data->LoadBattleChat(false), data->LoadInformation(false)));
  Await(HomeRequest::I()->PrepareReboot());
  EXPECT_FALSE(manager->IsReady());
  SetUpManager();
  EXPECT_FALSE(manager->IsLoggedin());
  EXPECT_EQ(manager->UserId(), 0);
  EXPECT_EQ(manager->UserCode(), userCode);
  EXPECT_FALSE(data->Gang->IsLoaded());
  EXPECT_FALSE(data->GetBattleChatList());
  EXPECT_TRUE(data->GetInformation());
}

TEST_F(UserTest, AnAccountThatCannotBeStoredIsNotTakenOn) {
  SetUpManager();
  // A folder with something in it occupies the record's path, so the file cannot be put there and
  // storing fails.
  std::filesystem::create_directories(HomeStorage::PathOf(AuthData::Key) / "in the way");
  EXPECT_ANY_THROW(Await(manager->CreatedUser("code", 7)));
  EXPECT_FALSE(manager->UserRegistered());
  EXPECT_EQ(manager->UserCode(), "");
}

TEST_F(UserTest, TheLicenceCountsFromItsFirstToItsLastSecond) {
  Enter();
  EXPECT_FALSE(manager->IsVipUser());
  manager->User().mutable_vip()->set_startdate(1000);
  manager->User().mutable_vip()->set_enddate(2000);
  // Both ends belong to the licence: 1000 and 2000 count, while one second to either side does
  // not.
  for (const auto& [now, isVip] : {std::pair(999, false), {1000, true}, {2000, true}, {2001, false}}) {
    ServerDateTime::I()->ServerTimeChanged(now);
    EXPECT_EQ(manager->IsVipUser(), isVip) << now;
  }
}

TEST_F(UserTest, AHealthCheckNeedsANetworkAndAnIdleMinute) {
  Enter();
  const auto sendsAfter = [&](double idleSeconds, NetworkReachability reachability) {
    // An ordinary request restarts the idle time, and the single frame below then lets exactly the
    // given seconds pass. Without it, the idle time of earlier cases would add up.
    Call<::Home::GetGang>();
    OverrideReachability(reachability);
    RunFrames(1, idleSeconds);
    manager->SendHealthCheck();
    return !HomeRequest::I()->IsEmpty();
  };
  EXPECT_FALSE(sendsAfter(59.9, NetworkReachability::ViaLocalAreaNetwork));
  // Idle for long enough, so the lack of a network is the one thing that holds the check back.
  EXPECT_FALSE(sendsAfter(61, NetworkReachability::NotReachable));
  EXPECT_TRUE(sendsAfter(60.1, NetworkReachability::ViaCarrierDataNetwork));
  EXPECT_FALSE(dialogs->loading);  // it would swallow a press
  manager->SendHealthCheck();      // one is under way
  RunUntil([] { return HomeRequest::I()->IsEmpty(); });
  EXPECT_EQ(TimesSeen("healthCheck"), 1);
}

TEST_F(UserTest, AListIsFetchedOnceUnlessForcedAndAFailedReloadLosesIt) {
  Enter();
  EXPECT_EQ(data->Bullet->GetOrCreate(1), nullptr);
  EXPECT_TRUE(Await(data->Bullet->Load(false)));
  EXPECT_TRUE(Await(data->Bullet->Load(false)));
  EXPECT_EQ(TimesSeen("getBullet"), 1);
  // Keeps an entry across the failed reload, to show that it outlives the list it came from.
  const auto held = data->Bullet->Get(2);

  server->Inject({.on = "getBullet", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  EXPECT_FALSE(Await(data->Bullet->Load(true)));
  EXPECT_THAT([&] { data->Bullet->List(); }, ThrowsMessage<std::logic_error>("data not loaded."));
  EXPECT_EQ(held->bulletid(), 2);
}

TEST_F(UserTest, SavedSettingsAndPresetsChangeOnlyWhenTheServerHasThem) {
  Enter();
  LoadTables();
  std::vector<::common::BattleChat> presets(6);
  for (int i = 0; i < 6; ++i) {
    presets[i].set_id(i + 1);
    // The order runs against the ids: id 6 has index 0 and id 1 has index 5. Sorting by index
    // therefore gives 5, 4, 3, 2 for the greetings, with id 6 taken out as an emotion and id 1 not
    // among them.
    presets[i].set_index(5 - i);
  }
  presets[5].set_type(::common::BattleChat::EMOTION);
  ::common::AppConfig config;
  config.set_intvalue(5);

  // No request is named, so the fault meets the next two, whichever they are: both saves of the
  // first round. The second round goes through.
  server->Inject({.times = 2, .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  for (const bool taken : {false, true}) {
    EXPECT_EQ(Await(data->SaveBattleChat(presets)), taken);
    EXPECT_EQ(Await(data->Config->Save({config, config})), taken);
    EXPECT_EQ(data->GetBattleChatList().has_value(), taken);
    EXPECT_EQ(data->Config->IsLoaded(), taken);
  }
  // Two equal settings were saved, and they end up as one entry.
  EXPECT_THAT(data->Config->List(), SizeIs(1));
  // The presets carry no text, so a filled one shows that the id was looked up in the loaded
  // tables.
  const auto hasId = [](int id) {
    return AllOf(Field(&Game::Chat::Data::id, id), Field(&Game::Chat::Data::text, Ne("")));
  };
  EXPECT_THAT(data->GetGreetingChat(), ElementsAre(hasId(5), hasId(4), hasId(3), hasId(2)));
  EXPECT_THAT(data->GetEmotion(), ElementsAre(hasId(6)));

  // What is gone from the tables since is left out.
  GiveRows(*BattleChatCatalog::I(), {"id: 4"});
  GiveRows(*BattleEmotionCatalog::I(), {"type: 1"});
  EXPECT_THAT(data->GetGreetingChat(), ElementsAre(Field(&Game::Chat::Data::id, 4)));
  EXPECT_THAT(data->GetEmotion(), IsEmpty());
}

TEST_F(UserTest, CreditsArePaidFromTheFreeOnesFirst) {
  Enter();
  struct Case {
    PaymentType type;
    int free, chargedAfter, freeAfter;
  };
  // The price is 100 and the charged credits start at 500. With 30 free ones, these go first and
  // the other 70 are charged: 500 - 70 = 430. With 150, the free ones cover it all and 50 remain.
  for (const Case each : {Case{PaymentType::Credit, 30, 430, 0},
                          {PaymentType::Credit, 150, 500, 50},
                          {PaymentType::CreditCharged, 150, 400, 150},
                          {PaymentType::Free, 150, 500, 150}}) {
    ::common::Credit& credit = *manager->User().mutable_credit();
    credit.set_charged(500);
    credit.set_free(each.free);
    const ::common::Bill bill = data->CreateBillData(each.type, 100, 0);
    data->ConsumeAssets(manager->User(), bill);
    EXPECT_EQ(std::pair(credit.charged(), credit.free()), std::pair(each.chargedAfter, each.freeAfter));
    // The bill records the balance from before the payment, so consuming must not alter it.
    if (bill.has_billcredit()) EXPECT_EQ(bill.billcredit().current().free(), each.free);
  }
  // This amount is one more than 32 bits can hold; cut down to them it would become a price of 0.
  EXPECT_THROW(data->CreateBillData(PaymentType::Credit, int64_t{1} << 32, 0), std::out_of_range);
}

TEST_F(UserTest, TicketsMustBeHeldAndDollarsMayGoBelowZero) {
  Enter();
  EXPECT_THAT([&] { data->CreateBillData(PaymentType::Ticket, 1, 9); },
              ThrowsMessage<std::out_of_range>("user ticket not found.: ticketId = 9"));
  HoldTickets(9, 3);
  // The bill notes the 3 tickets held before paying, and consuming 2 leaves 1.
  const ::common::Bill bill = data->CreateBillData(PaymentType::Ticket, 2, 9);
  EXPECT_EQ(bill.billticket().current(), 3);
  data->ConsumeAssets(manager->User(), bill);
  EXPECT_EQ(data->Ticket->Get(9)->count(), 1);

  manager->User().set_dollar(200);
  data->ConsumeAssets(manager->User(), data->CreateBillData(PaymentType::Dollar, 500, 0));
  EXPECT_EQ(manager->User().dollar(), -300);
}

TEST_F(UserTest, ARewardOverwritesWhatIsLoadedAndSurvivesAnUnknownPart) {
  Enter();
  LoadTables();
  // The tickets are left unloaded on purpose, for the last check below.
  Await(All(data->Gang->Load(false), data->Bullet->Load(false), data->Vault->Load(false)));
  int vaultChanges = 0;
  data->Vault->OnOverwrite.Add(listener.Get(), [&] { ++vaultChanges; });

  // The reward names no credit, so this value has to survive, while the dollars it does name are
  // replaced.
  manager->User().mutable_credit()->set_free(5);
  ::common::RewardOverwrite reward;
  reward.set_dollar(77);
  // Part 404 belongs to no gang and must be skipped without stopping the others. The next two go
  // to gangs 1 and 2; the first of them overwrites a part already there, so that gang's number of
  // parts stays the same.
  for (const int64_t partId : {404, 100101, 200101}) {
    ::common::GangParts& part = *reward.add_parts();
    part.set_partid(partId);
    part.set_count(5);
  }
  // Bullet 2 is in the list and gets the new count in its place; bullet 30 is not and is added at
  // the end.
  for (const int bulletId : {2, 30}) {
    ::common::Bullet& bullet = *reward.add_bullet();
    bullet.set_bulletid(bulletId);
    bullet.set_count(9);
  }
  reward.add_vault()->set_index(1);
  reward.add_ticket()->set_id(1);
  const int partsBefore = data->Gang->Get(1)->parts_size();
  data->UpdateAssetByReward(reward);
  data->UpdateAssetByReward(::common::RewardOverwrite::default_instance());  // an absent one changes nothing

  EXPECT_EQ(manager->User().dollar(), 77);
  EXPECT_EQ(manager->User().credit().free(), 5);
  EXPECT_EQ(data->Gang->Get(1)->parts_size(), partsBefore);
  EXPECT_EQ(data->Gang->Get(1)->parts(0).count(), 5);
  EXPECT_EQ(data->Gang->Get(2)->parts(0).partid(), 200101);
  EXPECT_EQ(data->Bullet->List().at(1)->count(), 9);
  EXPECT_EQ(data->Bullet->List().back()->bulletid(), 30);
  EXPECT_EQ(vaultChanges, 1);
  // Storing the rewarded ticket in an unloaded list would make one entry pass for the whole list,
  // so it has to stay unloaded.
  EXPECT_FALSE(data->Ticket->IsLoaded());
}

TEST_F(UserTest, ADroppedAccountsInquiryCodeIsKeptAside) {
  Await(HomeStorage::SaveObject(InquiryCodeData{"ABC"}));
  manager->DropAccount();
  std::filesystem::path file = HomeStorage::PathOf(InquiryCodeData::Key);
  EXPECT_FALSE(std::filesystem::exists(file));
  // The suffix is appended to the path itself, which then names the file set aside. An absent file
  // turns into an empty text and fails the match.
  EXPECT_THAT(Await(HomeStorage::LoadString(file += ".refused")).value_or(""), testing::HasSubstr("ABC"));
}

}  // namespace
}  // namespace Qel
