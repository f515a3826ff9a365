/*
 * Checks the managers between the game and the platform's services: account linking, achievements,
 * push tokens, short links, attribution and the device itself. The fixture creates managers from
 * their prefabs, and single tests swap a platform service for a fake that delays, records or
 * fails. SitDown changes the person at the device, whose identity a manager learns only at the
 * next Authenticate. Options and platform services are shared state, so a fake has to be in place
 * before the calls it is to observe.
 */
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/net/NetError.h"
#include "engine/platform/Platform.h"
#include "engine/platform/desktop/DesktopBridge.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/platform/AdjustManager.h"
#include "online/platform/DeviceUtility.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace testing;
using TokenStatus = PlatformServiceManager::TokenStatus;

// The check for availability takes a frame, which leaves a test time to ask for permission before
// the check has ended. `requests` counts what really reaches the service.
struct SlowPush : IPushService {
  Task<bool> CheckAvailable() override {
    co_await NextFrame();
    co_return true;
  }
  Task<> RequestPermission() override {
    ++requests;
    return {};
  }
  Task<> SetSubscribed(std::string, bool) override { return {}; }

  int requests = 0;
};

// Keeps each event as its token, followed by amount and currency if it has a price: "purch1 120
// JPY", but plain "rank03".
struct RecordedAttribution : IAttributionService {
  void Start(const AttributionConfig&) override {}
  void Track(const AttributionEvent& event) override {
    const auto& revenue = event.revenue;
    tracked.push_back(event.token + (revenue ? fmt::format(" {} {}", revenue->amount, revenue->currency) : ""));
  }

  std::vector<std::string> tracked;
};

// Fails at all but opening an address.
struct BrokenBridge : DesktopBridge {
  // [[noreturn]] lets the overrides below end without returning a value.
  [[noreturn]] static void Fail() { throw std::runtime_error("no bridge"); }
  std::string DeviceId() override { Fail(); }
  std::string DeviceName() override { Fail(); }
  std::string DeviceModel() override { Fail(); }
  bool HasPermission(std::string_view) override { Fail(); }
  bool ShouldShowRationale(std::string_view) override { Fail(); }
  void RequestPermissions(const std::vector<std::string>&) override { Fail(); }
  void Vibrate(std::chrono::milliseconds) override { Fail(); }
  void ShowToast(const std::string&) override { Fail(); }
  BatteryReading Battery() override { Fail(); }
  void Share(const std::string&, const std::string&) override { Fail(); }
  std::vector<std::string> CachedLinks() override { Fail(); }
  bool OpenAddress(const std::string& address, const std::string& package) override {
    opened = package + " " + address;
    return true;
  }

  std::string opened;
};

class ServicesTest : public HomeTest {
 protected:
  // The options are global, so the person set by a test would otherwise still be there in the next
  // one.
  ~ServicesTest() override { Option::Parse({}); }

  template <class Manager>
  Ref<Manager> Create() {
    // The prefab has the name of the manager's type, so UserManager comes from
    // "System/Managers/UserManager.prefab".
    const std::string path = "System/Managers/" + TypeName(typeid(Manager)) + ".prefab";
    return Instantiate(BuiltinAssets::I()->LoadNow<Template>(path))->template Get<Manager>();
  }
  template <class Manager>
  Ref<Manager> Boot() {
    const Ref<Manager> manager = Create<Manager>();
    manager->Setup();
    // Setup may need several frames, so the manager is handed out only once it reports that it is
    // ready.
    RunUntil([&] { return manager->IsReady(); });
    return manager;
  }
  // Puts a new Fake in the service's place and returns it for inspection. Fake must derive from
  // Interface, and the reference is good only while `service` holds this object.
  template <class Fake, class Interface>
  Fake& Replace(Own<Interface>& service) {
    service = MakeOwn<Fake>();
    return static_cast<Fake&>(*service);
  }

  // Mika's account is linked to the person Ren; the device is left without an account, and Ren has signed in.
  Ref<IAccountLinkLogic> FindMikasAccount() {
    Boot<UserManager>();
    LogIn("Mika");
    SitDown("Ren");
    const Ref<IAccountLinkLogic> link = Boot<PlatformServiceManager>()->AccountLink();
    EXPECT_TRUE(Await(link->Authenticate()));
    // Nothing is linked to Ren yet, so there is neither an account to describe nor one to take
    // over.
    EXPECT_FALSE(Await(link->GetLinkedAccountInfo()));
    EXPECT_FALSE(Await(link->MigrateAccount()));
    EXPECT_TRUE(Await(link->LinkAccount()));
    // Signing in again finds the account that was linked just before.
    EXPECT_TRUE(Await(link->Authenticate()));
    return link;
  }
};

TEST_F(ServicesTest, ALinkedAccountIsTakenOverAndOutlastsARestart) {
  const Ref<IAccountLinkLogic> link = FindMikasAccount();
  const int64_t mika = user.profile().userid();
  // The next sign-in is refused by the server, and this must not wipe out the account found by the
  // earlier one.
  server->Inject({.on = "authThirdParty", .action = Fault::Result{::enm::ERROR_AUTHENTICATION}});
  EXPECT_FALSE(Await(link->Authenticate()));
  EXPECT_EQ(Await(link->GetLinkedAccountInfo())->playerName, "Mika");

  UserManager::I()->isRecoveringAccount = true;
  EXPECT_TRUE(Await(link->MigrateAccount()));
  EXPECT_FALSE(UserManager::I()->isRecoveringAccount);
  Restart();
  Connect();
  // After the restart the new UserManager can know the code only from what the take-over stored.
  // The login with it must lead to Mika's id.
  userCode = Boot<UserManager>()->UserCode();
  LogIn();
  EXPECT_EQ(user.profile().userid(), mika);
}

TEST_F(ServicesTest, ATakeOverThatCantBeStoredIsNoSuccess) {
  const Ref<IAccountLinkLogic> link = FindMikasAccount();
  std::filesystem::remove_all(Folders::Data() / "HOME_DATA");
  // A file where the folder belongs makes storing fail. The path is made relative because Write
  // starts from the test's own folder.
  folder.Write((Folders::Data() / "HOME_DATA").lexically_relative(folder.path), "a file in the folder's place");
  EXPECT_FALSE(Await(link->MigrateAccount()));
  // The failed take-over must not leave the player registered in memory either, since the next
  // start would know nothing of it.
  EXPECT_FALSE(UserManager::I()->UserRegistered());
  EXPECT_THAT(TakeErrors(), Contains(HasSubstr("can't be stored")));
}

TEST_F(ServicesTest, AnotherPersonFindsNoAccount) {
  const Ref<IAccountLinkLogic> link = FindMikasAccount();
  SitDown("Sora");
  // Sora's sign-in works, but what was found for Ren must not carry over to her.
  EXPECT_TRUE(Await(link->Authenticate()));
  EXPECT_FALSE(Await(link->GetLinkedAccountInfo()));
}

TEST_F(ServicesTest, WithoutASignInNothingIsLinked) {
  LogIn();
  const Ref<IAccountLinkLogic> link = Boot<PlatformServiceManager>()->AccountLink();
  // Neither an empty name nor one of 100 letters is accepted as a person.
  for (const std::string& refused : {std::string(), std::string(100, 'x')}) {
    SitDown(refused);
    EXPECT_FALSE(Await(link->Authenticate()));
  }
  Option::Parse({});  // a player on another user's server
  EXPECT_FALSE(Await(link->Authenticate()));
  EXPECT_FALSE(Await(link->LinkAccount()));
  EXPECT_FALSE(Await(link->MigrateAccount()));
  // All the refusals happen on the client; the server is never asked.
  EXPECT_EQ(TimesSeen("authThirdParty") + TimesSeen("linkThirdParty"), 0);
}

TEST_F(ServicesTest, AnAchievementIsReportedOnceCompleteAndBelongsToThePerson) {
  LogIn();
  const auto services = Boot<PlatformServiceManager>();
  SitDown("Ren");
  // Ren sits at the device but hasn't signed in yet, so there is nobody to unlock it for.
  EXPECT_FALSE(Await(services->UnlockAchievement(1)));
  ASSERT_TRUE(Await(services->AccountLink()->Authenticate()));
  // NAN compares false with every number, so a test for "less than 100" alone would let it through
  // as complete.
  for (const float partial : {99.9f, NAN}) EXPECT_FALSE(Await(services->ReportAchievement(1, partial)));
  EXPECT_FALSE(Await(services->UnlockAchievement(999)));
  // More than 100 percent counts as complete. The unlock that follows reports false, because
  // achievement 2 is already reached.
  EXPECT_TRUE(Await(services->ReportAchievement(2, 150)));
  EXPECT_FALSE(Await(services->UnlockAchievement(2)));
  EXPECT_THAT(Await(services->LoadAchievementStatus()), ElementsAre(testing::Key(2)));

  SitDown("Sora");
  ASSERT_TRUE(Await(services->AccountLink()->Authenticate()));
  // The achievement stays with Ren; a new person starts with an empty list.
  EXPECT_THAT(Await(services->LoadAchievementStatus()), IsEmpty());
}

TEST_F(ServicesTest, PermissionIsAskedOnceAfterTheCheckAndTokensGoToTheServer) {
  LogIn();
  SlowPush& push = Replace<SlowPush>(Platform::I()->push);
  const auto services = Boot<PlatformServiceManager>();
  // This request comes while the check is still running and is held back. The frame below ends the
  // check, and the two later calls add nothing: one request in total.
  services->RequestFirebaseMessagingPermission();
  EXPECT_EQ(push.requests, 0);
  RunFrames();
  for (int i = 0; i < 2; ++i) services->RequestFirebaseMessagingPermission();
  EXPECT_EQ(push.requests, 1);

  const Task<bool> waiting = services->SendNotificationToken();
  // Waiting for a token has a limit: the task is still open after 9 s and has ended with false
  // after 11 s.
  RunFrames(9, 1);
  EXPECT_FALSE(waiting.IsDone());
  RunFrames(2, 1);
  EXPECT_FALSE(waiting.Result());
  EXPECT_EQ(services->NotificationTokenStatus(), TokenStatus::WaitForReceive);

  // Even an empty token moves the status on to Received.
  push.tokenReceived("");
  EXPECT_EQ(services->NotificationTokenStatus(), TokenStatus::Received);
  // One update is refused by the server, yet the later call succeeds and the player sees no
  // dialog.
  server->Inject({.on = "updateNotificationToken", .action = Fault::Result{::enm::ERROR_BAD_PARAMERTER}});
  push.tokenReceived("abc");
  EXPECT_TRUE(Await(services->SendNotificationToken()));
  EXPECT_EQ(TimesSeen("updateNotificationToken"), 2);
  EXPECT_THAT(dialogs->shown, IsEmpty());
}

TEST_F(ServicesTest, ANotificationSettingThatIsOnBringsTheDesktopsToken) {
  LogIn();
  Boot<PlatformServiceManager>();
  const auto data = Create<UserData>();
  for (const bool isOn : {false, true}) {
    ::common::AppConfig setting;
    setting.set_type(::common::AppConfig::CONFIG_NOTIFICATION_TWEET_REPLY);
    setting.set_boolvalue(isOn);
    Await(data->Config->Save({setting}));
    Await(data->Config->Load(true));
    // The count below would come too early while requests are still under way.
    RunUntil([] { return HomeRequest::I()->IsEmpty(); });
    // `isOn` doubles as the expected count: 0 after the setting is off, 1 after it is on.
    EXPECT_EQ(TimesSeen("updateNotificationToken"), isOn);
  }
}

TEST_F(ServicesTest, ShortLinksGoOutAndComeIn) {
  const auto receiver = Boot<UrlSchemeReceiver>();
  const auto services = Boot<PlatformServiceManager>();
  const std::string link = "https://elsewhere.example/?Type=InviteTeam&TeamId=7";
  // The desktop has no shortener to ask, so the link comes back as it was.
  EXPECT_EQ(Await(services->CreateShortDynamicLink(link)), link);
  // Two kinds of failure: an address with another scheme gives no link, while one with no scheme
  // at all throws.
  EXPECT_EQ(Await(services->CreateShortDynamicLink("ftp://elsewhere.example/")), std::nullopt);
  EXPECT_THROW(Await(services->CreateShortDynamicLink("?Type=InviteTeam")), NetError);

  // A link that the platform reports ends up in the receiver's queue, with its text unchanged.
  Platform::I()->shortLinks->linkReceived(link);
  EXPECT_THAT(receiver->ToCollection(), ElementsAre(Field(&ParsedData::raw, link)));
}

TEST_F(ServicesTest, AttributionNeedsItsSetUpAndAPurchaseItsPrice) {
  const RecordedAttribution& service = Replace<RecordedAttribution>(Platform::I()->attribution);
  const auto adjust = Create<AdjustManager>();
  // Sent before Setup, this event is dropped.
  adjust->SendEvent(AdjustEventId::Tutorial);
  adjust->Setup();
  // Only Rank_Gold gets through: a purchase sent without its price and the id 5 leave no trace in
  // the record.
  for (const auto id : {AdjustEventId::Purchase, AdjustEventId{5}, AdjustEventId::Rank_Gold}) adjust->SendEvent(id);
  adjust->SendPurchase(120);
  EXPECT_THAT(service.tracked, ElementsAre("rank03", "purch1 120 JPY"));

  DestroyNow(adjust->object);
  const auto bare = SceneObject::Create("Without a token")->Add<AdjustManager>();
  bare->Setup();
  // A manager added by hand lacks what the prefab sets. It still has to become ready, or a start
  // that waits for it would never end.
  EXPECT_TRUE(bare->IsReady());
}

TEST_F(ServicesTest, AFailingDeviceIsHeardOfOnlyByWhoAsksForItsIdentity) {
  const BrokenBridge& bridge = Replace<BrokenBridge>(Platform::I()->device);
  // The identity has no substitute value, so its failure reaches the caller. The other calls
  // swallow theirs and answer with false, -1 or nothing, and only the vibration leaves an error in
  // the log.
  EXPECT_THROW(DeviceUtility::GetDeviceId(), std::runtime_error);
  EXPECT_FALSE(DeviceUtility::HasPermission(Permission::Microphone));
  EXPECT_FALSE(DeviceUtility::ShouldShowRequestPermissionRationale(Permission::Microphone));
  DeviceUtility::RequestPermission({});
  ToastUtility::ShowToastMessage("");
  Boot<UrlSchemeReceiver>();
  DeviceUtility::Share("text");
  EXPECT_EQ(DeviceUtility::Battery().level, -1);
  Vibration::Vibrate(50);
  EXPECT_THAT(TakeErrors(), ElementsAre("[AcCommonPlugin.Vibrate] error : no bridge"));

  EXPECT_FALSE(DeviceUtility::OpenMapApplication(0, 0));  // the tuning is not loaded
  ASSERT_TRUE(Await(MasterDataHelper::I()->Load(LoadSets::Battle(), {.throws = true})));
  EXPECT_TRUE(DeviceUtility::OpenMapApplication(35.681236, -139.5));
  // The coordinates must appear with all their decimals and without added zeros.
  EXPECT_THAT(bridge.opened, AllOf(StartsWith("maps https://"), EndsWith("=35.681236&mlon=-139.5")));
}

TEST_F(ServicesTest, TheDisplayStaysOnWhileAnyoneWantsIt) {
  struct Display : DesktopBridge {
    void SetDisplayAwake(bool isAwake) override { calls.push_back(isAwake); }
    std::vector<bool> calls;
  };
  const Display& display = Replace<Display>(Platform::I()->device);
  {
    // The optional lets the first holder end before the second, so that their lifetimes overlap
    // without being nested.
    std::optional<DisplayAwake> room(std::in_place);
    const DisplayAwake download;
    room.reset();
    // Two holders caused one call, and the end of the first caused none. The display is released
    // only when `download` ends with the block.
    EXPECT_THAT(display.calls, ElementsAre(true));
  }
  EXPECT_THAT(display.calls, ElementsAre(true, false));
}

}  // namespace
}  // namespace Qel
