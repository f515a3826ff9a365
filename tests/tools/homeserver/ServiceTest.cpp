/*
 * Tests the home server's Service by handing it questions and reading its answers, without a
 * network. A Device plays the client and carries the cookies, the request id and the user code:
 * Boot opens a session, LogIn or Join puts an account into it, and calls made too early are
 * refused. The service sits in an optional over a temporary folder, so a test can rebuild it on
 * the same files to try a restart, or with other options.
 */
#include <fstream>

#include <gmock/gmock.h>

#include "tests/support/EngineTest.h"
#include "tests/tools/homeserver/Device.h"
#include "tools/homeserver/Control.h"
#include "tools/homeserver/Players.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::StartsWith;

class ServiceTest : public testing::Test {
 protected:
  ServiceTest() { Restart(); }

  // emplace destroys the old service before it builds the new one, so the files are let go before
  // they are opened again. What the new one knows of the accounts must have come from the folder.
  void Restart() {
    service.emplace(Options{.database = folder.path / "data/accounts.sqlite",
                            .content = folder.path / "tree",
                            .secretFile = folder.path / "secret"},
                    "http://here", nullptr);
  }

  // The lambda looks into the optional at each request, so a device goes on working after Restart
  // and then talks to the new service.
  Device NewDevice() {
    return Device([this](const Question& question) { return service->Respond(question); });
  }

  Answer AskForCode(const std::string& body) { return service->Respond({"PUT", GamesService::SignInPath, {}, body}); }
  std::string CodeFor(const std::string& person) {
    // The body has the command secret on its first line and the person after it.
    return AskForCode(ControlSecrets::Read(folder.path / "secret").command + "\n" + person).body;
  }

  ::Home::Response SignIn(Device& device, const std::string& person) { return ShowCode(device, CodeFor(person)); }

  // The state has to be asked for first and goes back together with the code. Type 2 is what
  // getThirdParty later reports as THIRD_PARTY_TYPE_GOOGLE.
  static ::Home::Response ShowCode(Device& device, std::string_view code) {
    const std::string state = device.Send("getThirdPartyAuthState {}").getthirdpartyauthstate().state();
    return device.Send(fmt::format("authThirdParty {{ thirdPartyType: 2 code: '{}' state: '{}' }}", code, state));
  }

  static ::enm::Result Link(Device& device, std::string_view person) {
    return device.ResultOf(fmt::format("linkThirdParty {{ thirdPartyUserId: '{}' }}", person));
  }

  static ::Home::Response Transfer(Device& device, std::string_view name, std::string_view code) {
    return device.Send(fmt::format("transferAccount {{ playerName: '{}' transferCode: '{}' }}", name, code));
  }

  // Members are destroyed in reverse order, so the service is gone before the folder that holds
  // its files.
  const TemporaryFolder folder;
  std::optional<Service> service;
  Device device = NewDevice();
};

TEST_F(ServiceTest, TellsItsServersAndOpensASession) {
  const auto response = device.Send("serverSource {}");
  EXPECT_NEAR(response.header().timestamp(), Clock().UnixTime(), 600);
  EXPECT_EQ(response.serversource().staginguri(), "");
  EXPECT_EQ(response.serversource().webviewurl(), "http://here/");
  EXPECT_EQ(response.serversource().assetbundleurl(), "http://here");
  EXPECT_THAT(response.serversource().assetbundleencryptkey().size(), testing::AnyOf(16, 24, 32));
  EXPECT_THAT(device.cookies, ElementsAre(StartsWith("qel.cookie="), StartsWith("AWSALB=")));
}

TEST_F(ServiceTest, TheListsOfANewPlayerAgreeWithTheUser) {
  // Eight characters, but 24 bytes in UTF-8: the limit that refuses '123456789' counts characters.
  const int64_t userId = device.Join("ミカミカミカミカ");
  const ::common::User user = device.LogIn().login().user();
  EXPECT_NE(userId, 0);
  EXPECT_EQ(user.profile().name(), "ミカミカミカミカ");
  EXPECT_EQ(user.profile().icon(), 3);
  EXPECT_TRUE(user.has_credit() && user.has_battlerank());

  const ::common::Gangster gang = device.Send("getGang {}").getgang().gangster().at(0);
  EXPECT_EQ(gang.gangid(), user.maincaractor().id());
  EXPECT_EQ(gang.costume(0).partsid_size(), 8);
  EXPECT_EQ(gang.costume(0).DebugString(), user.maincaractor().costume().DebugString());

  const auto bullets = device.Send("getBullet {}").getbullet().bullet();
  const auto loaded = device.Send("getMagazine {}").getmagazine().magazine().at(user.mainmagazineidx()).loadedbullet();
  ASSERT_EQ(user.mainbullet_size(), 4);
  ASSERT_EQ(loaded.size(), 4);
  for (const auto& slot : loaded) {
    EXPECT_EQ(slot.bulletid(), user.mainbullet(slot.position()).bulletid());
    EXPECT_EQ(std::ranges::count(bullets, slot.bulletid(), &::common::Bullet::bulletid), 1);
  }
  EXPECT_EQ(device.Send("getBattleChat {}").getbattlechat().battlechat_size(), 6);
  EXPECT_TRUE(device.Send("getVault {}").has_getvault());
}

TEST_F(ServiceTest, ANewPlayerStartsWithWhatTheTablesSay) {
  // The tables are written after the service is built, and ParamAll.json even after a refused
  // registration, so the service may not settle for what it found at its start.
  service.emplace(Options{.masterData = folder.path}, "http://here", nullptr);
  folder.Write("BattleRank.json", R"([{"id": 7, "upPoint": 50}, {"id": 8}])");
  folder.Write("GangData.json", R"([{"id": 5, "defaultVariation": 2, "defaultColor": 3}, {"id": 6}])");
  // Gang 5 starts with variation 2 and color 3, so only part 1 fits and takes the place of its
  // type, index 2. Part 2 has another color, part 3 another variation and part 4 another gang, and
  // the type 8 of part 5 lies past the eight places 0 to 7.
  folder.Write("GangPartsData.json", R"([{"id": 1, "gangId": 5, "type": 2, "variation": 2, "color": 3},
                             {"id": 2, "gangId": 5, "type": 1, "variation": 2, "color": 1},
                             {"id": 3, "gangId": 5, "type": 1, "variation": 1, "color": 3},
                             {"id": 4, "gangId": 6, "type": 0, "variation": 2, "color": 3},
                             {"id": 5, "gangId": 5, "type": 8, "variation": 2, "color": 3}])");
  folder.Write("BulletData.json", R"([{"id": 6}, {"id": 7}, {"id": 8}, {"id": 9}])");
  folder.Write("BattleChat.json", R"([{"id": 20, "type": 1}, {"id": 21}])");
  folder.Write("BattleEmotion.json", R"([{"type": 30}, {"type": 31}, {"type": 32}])");
  device.Boot();
  EXPECT_EQ(device.ResultOf("register { name: 'Early' }"), ::enm::ERROR_DB_INCONSISTENCY);

  folder.Write("ParamAll.json",
               R"([{"name": "DEFAULT_MAGAZINE", "param01": 9, "param02": 8, "param03": 7, "param04": 6}])");
  EXPECT_EQ(device.Join(), 1);  // the refused registration has left nothing behind
  const ::common::User user = device.LogIn().login().user();
  EXPECT_EQ(user.battlerank().rankid(), 8);
  EXPECT_EQ(user.mainbullet(3).bulletid(), 6);
  EXPECT_THAT(user.maincaractor().costume().partsid(), ElementsAre(0, 0, 1, 0, 0, 0, 0, 0));
  // Chat 21 has no type and gets index 0, which the text leaves out as a default; chat 20 of type
  // 1 gets index 2. The emotions go by their type: 30 and 31 take 4 and 5, and 32 finds no place.
  EXPECT_EQ(device.Send("getBattleChat {}").getbattlechat().ShortDebugString(),
            "battleChat { id: 21 } battleChat { index: 2 id: 20 } battleChat { type: EMOTION index: 4 id: 30 } "
            "battleChat { type: EMOTION index: 5 id: 31 }");
}

TEST_F(ServiceTest, RefusesWhatIsNotRight) {
  // healthCheck needs a session but no login: it fails here before Boot and succeeds as the last
  // case below.
  EXPECT_EQ(device.ResultOf("healthCheck {}"), ::enm::ERROR_INVALID_SESSION);
  device.Boot();
  const std::pair<std::string, ::enm::Result> cases[] = {
      {"", ::enm::ERROR_NO_HANDLER},
      {"getGang {}", ::enm::ERROR_UNAUTHORIZED},
      {"setTutorial {}", ::enm::ERROR_UNAUTHORIZED},
      {"login {}", ::enm::ERROR_INVALID_USER_CODE},
      {"login { userCode: \"' OR 1=1 --\" }", ::enm::ERROR_INVALID_USER_CODE},
      {"register {}", ::enm::ERROR_BAD_PARAMERTER},
      {"register { name: '123456789' }", ::enm::ERROR_BAD_PARAMERTER},
      {"authThirdParty { thirdPartyType: 2 code: 'me' }", ::enm::ERROR_AUTHENTICATION},
      {"transferAccount {}", ::enm::ERROR_TRANSFER_NOT_FOUND},
      {"healthCheck {}", ::enm::SUCCESS},  // none of the others has used the request id up
  };
  for (const auto& [body, result] : cases) EXPECT_EQ(device.ResultOf(body), result) << body;

  // Empty bytes parse as a message without a header, and \xFF is a tag that breaks off. Both get
  // ERROR_SERIALIZE, unlike the empty body in the first case above.
  for (const char* bytes : {"", "\xFF"}) {
    ::Home::Response response;
    response.ParseFromString(service->Respond({"POST", "/public/protocol/", {}, bytes}).body);
    EXPECT_EQ(response.header().result(), ::enm::ERROR_SERIALIZE);
  }
}

TEST_F(ServiceTest, AResendIsAnsweredAgainAndNotCarriedOutAgain) {
  device.Boot();
  const auto first = device.Send("register { name: 'Mika' }");
  // Winding the id back makes the next request a repeat. An equal answer, user code included,
  // shows that no second registration ran.
  --device.requestId;
  EXPECT_EQ(device.Send("register { name: 'Mika' }").DebugString(), first.DebugString());

  --device.requestId;  // the client gave up waiting, and goes on
  EXPECT_TRUE(device.Send("healthCheck {}").has_healthcheck());
  for (const int64_t id : {int64_t{0}, int64_t{1}, int64_t{4}, INT64_MIN, INT64_MAX}) {
    device.requestId = id;
    EXPECT_EQ(device.ResultOf("healthCheck {}"), ::enm::ERROR_INVALID_REQUEST_ID) << id;
  }
}

TEST_F(ServiceTest, AResendIsAnsweredAgainAfterARestartToo) {
  device.Join();
  const auto first = device.Send("finishBattleTutorial {}");
  ASSERT_GT(first.finishbattletutorial().battleresult().rewarddollar().totaldollar(), 0);
  Restart();
  // Carrying the call out twice would raise the total, so an equal answer after the restart shows
  // that the first one was kept in the file.
  --device.requestId;
  EXPECT_EQ(device.Send("finishBattleTutorial {}").DebugString(), first.DebugString());

  --device.requestId;  // the client gave up waiting, and still shows the old balance
  // Unlike the registration in the test before, this lost answer changed a balance that the client
  // shows, so another call under its id is refused until the client boots and logs in anew.
  EXPECT_EQ(device.ResultOf("healthCheck {}"), ::enm::ERROR_DATA_MISMATCH);
  device.Boot();
  EXPECT_EQ(device.LogIn().header().result(), ::enm::SUCCESS);
}

TEST_F(ServiceTest, ACallThatNothingCarriesOutFails) {
  device.Join();
  EXPECT_EQ(device.ResultOf("createGuild {}"), ::enm::ERROR_NO_HANDLER);
  EXPECT_EQ(device.ResultOf("getGuildList {}"), ::enm::SUCCESS);
}

TEST_F(ServiceTest, AnOlderFileIsKeptAndANewerOneIsRefused) {
  const fs::path file = folder.path / "data/older.sqlite";
  const auto open = [&] { service.emplace(Options{.database = file}, "http://here", nullptr); };
  {
    // The block closes this database before the service opens the file. Its user_version is still
    // 0, SQLite's default.
    Database older(file);
    older.Run("CREATE TABLE accounts (id INTEGER PRIMARY KEY AUTOINCREMENT)");
    older.Run("INSERT INTO accounts VALUES (1), (2)");
    older.Run("CREATE TABLE records (account INTEGER, type BLOB, bytes BLOB, PRIMARY KEY (account, type))");
    ::Home::GetFollowId::Res follows;
    // Account 3 does not exist, so opening the file has to drop that follow and keep the one of 2.
    for (const int64_t userId : {2, 3}) follows.add_userid(userId);
    older.Run("INSERT INTO records VALUES (1, ?, ?)", {follows.GetTypeName(), follows.SerializeAsString()});
    ::Home::GetTutorial::Res cleared;
    for (const int lesson : {10, int(::enm::TUTORIAL_ID_HOME_BATTLEMENU), 20}) cleared.add_tutorialid(lesson);
    older.Run("INSERT INTO records VALUES (1, ?, ?)", {cleared.GetTypeName(), cleared.SerializeAsString()});
  }
  open();
  EXPECT_EQ(service->Storage().Accounts().size(), 2);
  EXPECT_THAT(FollowedBy(service->Storage(), 1), ElementsAre(2));
  EXPECT_THAT(service->Storage().Load<::Home::GetTutorial::Res>(1).tutorialid(), ElementsAre(10, 20));
  open();

  service.reset();
  Database(file).Run("PRAGMA user_version = 1000");
  EXPECT_THROW(open(), DatabaseError);
}

TEST_F(ServiceTest, ARestartKeepsSessionsAndWhatPlayersSet) {
  const int64_t userId = device.Join();
  device.Send("setTutorial { tutorialId: [20, 10] }");
  device.Send("setConfig { appConfig { type: 1 boolValue: true } appConfig { type: 2 intValue: 5 } }");
  device.Send("setBattleChat { battleChat { id: 7 } }");
  Restart();

  // The device has not logged in since the restart. Lesson 10 is not added twice, and the order is
  // that of arrival, not a sorted one.
  EXPECT_THAT(device.Send("setTutorial { tutorialId: [10, 1000] }").settutorial().tutorialid(),
              ElementsAre(20, 10, 1000));
  device.Send("setConfig { appConfig { type: 1 boolValue: false } }");
  device.Boot();
  EXPECT_EQ(device.LogIn().login().user().profile().userid(), userId);
  EXPECT_THAT(device.Send("getTutorial {}").gettutorial().tutorialid(), ElementsAre(20, 10, 1000));
  // Chats are replaced as a whole, so one entry is left. Settings are merged by type, so type 2
  // survives the call that sends only type 1.
  EXPECT_EQ(device.Send("getBattleChat {}").getbattlechat().ShortDebugString(), "battleChat { id: 7 }");
  const auto settings = device.Send("getConfig {}").getconfig().appconfig();
  ASSERT_EQ(settings.size(), 2);
  EXPECT_FALSE(settings[0].boolvalue());

  Device other = NewDevice();
  other.Join();
  EXPECT_THAT(other.Send("getTutorial {}").gettutorial().tutorialid(), ElementsAre());
}

TEST_F(ServiceTest, TheFileHoldsNoSecret) {
  device.Join("Findable");
  const std::string transferCode = device.Send("issueTransferCode {}").issuetransfercode().transfercode();
  // Ask builds the question without sending it, which is enough to read the cookie.
  const std::string token(device.Ask("").Cookie("qel.cookie"));
  std::stringstream stored;
  for (const auto& file : fs::directory_iterator(folder.path / "data")) {
    // Inserting an empty file's buffer puts no characters in and sets failbit on stored, after
    // which the other files would be lost.
    if (file.file_size() > 0) stored << std::ifstream(file.path()).rdbuf();
  }
  // Shows that the search finds what is stored in plain text, without which the checks below would
  // prove nothing.
  EXPECT_TRUE(stored.view().find("Findable") != std::string::npos);
  for (const auto& secret : {device.userCode, transferCode, token}) {
    EXPECT_TRUE(stored.view().find(secret) == std::string::npos) << secret;
  }
}

TEST_F(ServiceTest, ATransferMovesTheAccountOnce) {
  const int64_t userId = device.Join("Mika");
  const std::string stale = device.Send("issueTransferCode {}").issuetransfercode().transfercode();
  const std::string code = device.Send("issueTransferCode {}").issuetransfercode().transfercode();
  EXPECT_EQ(Transfer(device, "Mika", code).header().result(), ::enm::ERROR_TRANSFER_CANT_ITSELF_TRANSFER);

  Device next = NewDevice();
  next.Boot();
  EXPECT_EQ(Transfer(next, "Mika", stale).header().result(), ::enm::ERROR_TRANSFER_NOT_FOUND);
  EXPECT_EQ(Transfer(next, "Miko", code).header().result(), ::enm::ERROR_TRANSFER_WRONG_NAME);

  // An answer that is never used, as if it were lost, takes nothing from anybody.
  Device unlucky = NewDevice();
  unlucky.Boot();
  unlucky.userCode = Transfer(unlucky, "Mika", code).transferaccount().usercode();
  EXPECT_EQ(device.LogIn().login().user().profile().userid(), userId);

  // The move is completed by the first login with the new user code, not by the transfer. So the
  // code still works here after unlucky got an answer, and next's login is what ends the old
  // session and voids unlucky's user code.
  next.userCode = Transfer(next, "Mika", code).transferaccount().usercode();
  EXPECT_EQ(next.LogIn().login().user().profile().userid(), userId);
  EXPECT_EQ(device.ResultOf("getGang {}"), ::enm::ERROR_INVALID_SESSION);
  EXPECT_EQ(unlucky.LogIn().header().result(), ::enm::ERROR_INVALID_USER_CODE);
  EXPECT_EQ(next.LogIn().login().user().profile().userid(), userId);

  device.Boot();
  EXPECT_EQ(device.LogIn().header().result(), ::enm::ERROR_INVALID_USER_CODE);
  EXPECT_EQ(Transfer(device, "Mika", code).header().result(), ::enm::ERROR_TRANSFER_NOT_FOUND);
}

TEST_F(ServiceTest, ALinkedAccountIsFoundFromAnotherDevice) {
  // A new player signs in before there is an account to link.
  device.Boot();
  // A person without an account still gets an id, which stays good through registration and login
  // and is linked afterwards.
  const auto unknown = SignIn(device, "Mika at home").auththirdparty();
  EXPECT_FALSE(unknown.has_thirdpartyinfo());
  device.userCode = device.Send("register { name: 'Mika' }").register_().usercode();
  const int64_t userId = device.LogIn().login().user().profile().userid();
  EXPECT_EQ(Link(device, unknown.thirdpartyuserid()), ::enm::SUCCESS);
  EXPECT_EQ(device.Send("getThirdParty {}").getthirdparty().thirdpartytype(), ::enm::THIRD_PARTY_TYPE_GOOGLE);

  Device next = NewDevice();
  next.Boot();
  EXPECT_FALSE(SignIn(next, "somebody else").auththirdparty().has_thirdpartyinfo());
  const auto linked = SignIn(next, "Mika at home").auththirdparty().thirdpartyinfo();
  EXPECT_EQ(linked.playername(), "Mika");
  next.userCode = linked.usercode();
  EXPECT_EQ(next.LogIn().login().user().profile().userid(), userId);

  next.Send("unlinkThirdParty {}");
  EXPECT_FALSE(SignIn(next, "Mika at home").auththirdparty().has_thirdpartyinfo());
}

TEST_F(ServiceTest, ASignInNeedsACodeThatWasIssuedAndIsUnused) {
  device.Boot();
  const std::string code = CodeFor("Ren");
  EXPECT_NE(code, CodeFor("Ren"));
  EXPECT_EQ(ShowCode(device, "Ren").header().result(), ::enm::ERROR_AUTHENTICATION);
  EXPECT_EQ(ShowCode(device, code).header().result(), ::enm::SUCCESS);
  EXPECT_EQ(ShowCode(device, code).header().result(), ::enm::ERROR_AUTHENTICATION);

  // Nothing at all, no secret line, a wrong one and an empty one.
  for (const char* stranger : {"", "Ren", "a guess\nRen", "\nRen"})
    EXPECT_EQ(AskForCode(stranger).status, Answer::Forbidden) << stranger;
}

TEST_F(ServiceTest, ALinkNeedsItsOwnSignInAndMovesWithIt) {
  device.Join();
  const std::string person = SignIn(device, "Ren").auththirdparty().thirdpartyuserid();
  Link(device, person);

  Device other = NewDevice();
  const int64_t otherId = other.Join();
  // Knowing the person's id is not enough: this device has not signed in as Ren yet.
  EXPECT_EQ(Link(other, person), ::enm::ERROR_AUTHENTICATION);
  SignIn(other, "Ren");
  EXPECT_EQ(Link(other, person), ::enm::SUCCESS);
  EXPECT_EQ(device.Send("getThirdParty {}").getthirdparty().thirdpartytype(), ::enm::THIRD_PARTY_TYPE_NONE);
  EXPECT_EQ(SignIn(device, "Ren").auththirdparty().thirdpartyinfo().userid(), otherId);
}

TEST_F(ServiceTest, ARecoveryWaitsUntilTheDeviceRegistersAnew) {
  device.Boot();
  const auto recovery = device.Send("contactAccountRecovery {}").contactaccountrecovery();
  device.userCode = recovery.usercode();
  EXPECT_EQ(device.LogIn().header().result(), ::enm::ERROR_RECOVERY_ACCOUNT);
  const auto again = device.Send(fmt::format("contactAccountRecovery {{ userCode: '{}' }}", device.userCode));
  EXPECT_EQ(again.contactaccountrecovery().inquirycode(), recovery.inquirycode());

  const auto registerInPlace = [&] {
    return device.Send(fmt::format("register {{ name: 'New' cancelUserCode: '{}' }}", device.userCode)).register_();
  };
  // This call cancels the recovery, so its user code is invalid afterwards. The second call names
  // an account that has been registered, and that one must survive.
  const std::string played = registerInPlace().usercode();
  EXPECT_EQ(device.LogIn().header().result(), ::enm::ERROR_INVALID_USER_CODE);
  device.userCode = played;
  registerInPlace();
  EXPECT_EQ(device.LogIn().header().result(), ::enm::SUCCESS);
}

TEST_F(ServiceTest, AMaintenanceLeavesOnlyItsCheckAnswered) {
  service->SetMaintenance("Back at noon");
  for (const Question& question :
       {device.Ask("serverSource {}"), {"PUT", "/public/master_data/param/"}, {"GET", "/public/push/"}}) {
    const Answer answer = service->Respond(question);
    EXPECT_EQ(answer.status, 503) << question.path;
    EXPECT_EQ(answer.body, "Back at noon");
  }
  EXPECT_EQ(device.Send("checkMaintenance {}").checkmaintenance().ShortDebugString(),
            "isMaintenance: true maintenanceText: \"Back at noon\"");

  service->SetMaintenance(std::nullopt);
  const auto over = device.Send("checkMaintenance {}");
  EXPECT_TRUE(over.has_checkmaintenance() && !over.checkmaintenance().ismaintenance());
}

TEST_F(ServiceTest, AFaultHitsItsRequestsAsOftenAsTold) {
  const int64_t userId = device.Join();
  service->Inject({.on = "setTutorial", .times = 2, .action = Fault::Result{159}});
  service->Inject({.on = "heartbeat", .times = Fault::Always});
  EXPECT_EQ(device.ResultOf("healthCheck {}"), ::enm::SUCCESS);
  // The two refused calls use the fault up, and the third reaches its handler. Only 20 is stored,
  // so lesson 10 was not carried out. The heartbeat fault has no such count and lasts until
  // ClearFaults.
  for (int attempt = 0; attempt < 2; ++attempt) {
    EXPECT_EQ(device.ResultOf("setTutorial { tutorialId: 10 }"), ::enm::ERROR_UNDER_HOME_MAINTENANCE);
    EXPECT_FALSE(service->Hear(userId, "\x52\x02\x08\x01"));
  }
  EXPECT_THAT(device.Send("setTutorial { tutorialId: 20 }").settutorial().tutorialid(), ElementsAre(20));

  service->ClearFaults();
  EXPECT_TRUE(service->Hear(userId, "\x52\x02\x08\x01"));
  // Without .on it hits the next protocol call, and just once. The file request neither meets the
  // fault nor uses it up.
  service->Inject({.action = Fault::Body{"junk"}});
  EXPECT_EQ(service->Respond({"GET", "/file"}).status, 404);
  EXPECT_EQ(service->Respond(device.Ask("healthCheck {}")).body, "junk");
  EXPECT_EQ(device.ResultOf("getGang {}"), ::enm::SUCCESS);
}

TEST_F(ServiceTest, ServesTheContentTreeAndNothingBesideIt) {
  folder.Write("tree/linux/a b", "bundle");
  folder.Write("tree/empty", "");
  // The name starts with that of the tree's folder, so comparing paths as plain strings would take
  // it for a part of the tree.
  folder.Write("tree-secret", "secret");
  fs::create_symlink(folder.path / "tree-secret", folder.path / "tree/link");

  for (const char* path : {"/linux/a%20b", "/linux/a%20b/"})
    EXPECT_EQ(service->Respond({"GET", path}).body, "bundle") << path;
  EXPECT_EQ(service->Respond({"GET", "/empty"}).status, 200);
  // Joining a std::filesystem path with an absolute one drops the left side, so a second slash
  // could lead out of the tree.
  const std::string absolute = "/" + (folder.path / "tree-secret").string();
  // These climb out plainly and in percent-encoding, follow the link, name folders and break
  // escapes off. A decoded %00 would end a C string early and turn "/empty%00.png" into the
  // existing "/empty".
  for (const std::string& path : std::initializer_list<std::string>{
           "/../tree-secret", "/linux/%2e%2e/%2E%2E%2ftree-secret", "../tree-secret", absolute, "/link", "/linux", "/",
           "/empty%00.png", "/empty%", "/%e", "/%zzempty", "/missing"}) {
    EXPECT_EQ(service->Respond({"GET", path}).status, 404) << path;
  }
}

}  // namespace
}  // namespace Qel::Serving
