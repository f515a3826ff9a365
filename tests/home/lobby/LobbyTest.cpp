/*
 * Runs the real lobby against the test server and disturbs it at awkward moments: links, pushes,
 * reboots and cancellations arrive while it loads, is suspended or has a screen opening. Most
 * tests enter as Joe, start something without waiting for it, cause the disturbance and then let
 * frames run until one side has won. Since a reboot replaces the lobby's state, `home` is valid
 * only for the lobby it was read from. The remaining tests walk through menus whose screens must
 * not get in each other's way.
 */
#include "actor/ActorPlayer.h"
#include "assets/Assets.h"
#include "battle/session/StateBattle.h"
#include "engine/scene/NameSearch.h"
#include "engine/storage/Folders.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/layout/RectTransform.h"
#include "home/inbox/Announce.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomBattleRoom.h"
#include "home/rooms/MatchingIdInputDialog.h"
#include "home/rooms/StageSelect.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/stage/ModelView.h"
#include "home/team/MatchingPresenter.h"
#include "home/team/TeamPresenter.h"
#include "home/vault/VaultUtility.h"
#include "minigame/UIMiniGame.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "online/team/TeamManager.h"
#include "online/user/AccountRecords.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "shell/storage/HomeStorage.h"
#include "tests/game/GameTest.h"
#include "tools/homeserver/Matches.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/web/SimpleWebView.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/settings/UIConfig.h"

namespace Qel {
namespace {

using namespace testing;

// What a draw is to the lobby.
struct StateVisit : OnlineState {
  // Empty, as a visit needs nothing from the lobby; the tests pass {}.
  struct Regulation {};
  using GameState::Return;

  Regulation regulation;
};

class LobbyTest : public GameTest {
 protected:
  // Must run before `home` is used, and again after a new launch.
  void Enter() {
    LaunchAs("Joe");
    home = StateHomeOnline::Running();
  }
  // A copy of the player's own main gang with another id, so all its other fields stay valid.
  static ::common::Character GangOf(int id) {
    ::common::Character gang = UserManager::I()->GetMainCharacter();
    gang.set_id(id);
    return gang;
  }

  Ref<StateHomeOnline> home;
};

TEST_F(LobbyTest, InvitationsAreAskedAboutOneByOneAndWaitForTheLobby) {
  server->Inject({.on = "inputFriendCode", .action = Fault::Result{::enm::ERROR_INVALID_FRIEND_CODE}});
  // Two usable links, the first and the last, with malformed ones between them. They arrive before
  // there is an account, so they have to be kept until the lobby is open.
  Launch({"jyrn://invite?Type=InviteTeam&TeamId=7", "jyrn://invite?Type=InviteTeam&TeamId=<size=999>%00",
          "jyrn://?Type=Nonsense&=5", "no link at all", "jyrn://invite?Type=InviteGame&FriendCode=AB12"});
  RegisterAs("Joe");
  home = StateHomeOnline::Running();
  AwaitText("このチームに参加しますか？");
  // The friend code is the last link and must wait until the question about the team has been
  // answered.
  EXPECT_EQ(TimesSeen("inputFriendCode"), 0);

  // It was not answered, so it comes again, after the others.
  HomeRequest::I()->PrepareReboot().Ignore();
  // The reboot isn't awaited; it is over for this lobby once the reference to it has become empty.
  PlayUntil([this] { return !home; });
  AwaitDoor();
  // The first button closes the refusal of the friend code, the second answers the team's
  // invitation, which has moved behind it.
  Play(R"(tap "閉じる"; tap "Cancel"; gone "Cancel")");
  EXPECT_EQ(TimesSeen("inputFriendCode"), 1);
  // The malformed links have been dropped too, or they would be asked about at every return to the
  // lobby.
  EXPECT_THAT(UrlSchemeReceiver::I()->ToCollection(), IsEmpty());
}

TEST_F(LobbyTest, TheLobbyWaitsForADrawAndARebootMeanwhileEndsBoth) {
  Enter();
  const Ref<SceneObject> own = HomeGangManager::I()->Own->object;
  // Suspends the lobby for the visit and runs frames until the visit has begun.
  const auto visit = [this] {
    const Task<Ref<StateVisit>> entering = home->SuspendForAsync<StateVisit>({});
    PlayUntil([&] { return entering.IsDone(); });
    return entering.Result();
  };
  const Ref<StateVisit> first = visit();
  EXPECT_FALSE(own->IsActive());
  // Both calls reach a suspended lobby. The link must wait for the return, and the trial battle
  // must not lead away from it: after Return, Joe is back in the lobby and is asked about the
  // team.
  UrlSchemeReceiver::I()->Receive("jyrn://invite?Type=InviteTeam&TeamId=7", false);
  home->GoTrialBattle();
  first->Return();
  EXPECT_EQ(AwaitDoor(), "Joe");
  EXPECT_TRUE(own->IsActive());
  AwaitText("このチームに参加しますか？");
  Play(R"(tap "Cancel")");

  // This time the visit isn't ended by Return. The reboot has to take down the visit and the
  // suspended lobby behind it.
  visit();
  Await(HomeRequest::I()->PrepareReboot());
  RunFrames();
  EXPECT_FALSE(home);
  EXPECT_EQ(AwaitDoor(), "Joe");
  // One login for the launch and one for the reboot; coming back from the first visit needed none.
  EXPECT_EQ(TimesSeen("login"), 2);
}

TEST_F(LobbyTest, ASearchOrAMatchThatBeginsWhileItLoadsIsFollowed) {
  // Two frames after the state has begun, the lobby exists but is still loading. The pushes are
  // handed to the handler directly, so they arrive at exactly that moment.
  const auto receiveWhileItLoads = [this](std::initializer_list<::Push> pushes) {
    PlayUntil(IsIn<StateHomeOnline>);
    RunFrames(2);
    for (const ::Push& push : pushes) HomeWebSocket::I()->Push().Handle(push);
  };
  ::Push search;
  search.mutable_teammatchingstarted()->set_matchingticket("7");
  search.mutable_teammatchingstarted()->set_matchingmode(::enm::MATCHING_MODE_FREE);

  const auto reboot = [this] {
    HomeRequest::I()->PrepareReboot().Ignore();
    PlayUntil([] { return !IsIn<StateHomeOnline>(); });
  };

  // A stored account lets the game log in by itself, so the test can step through the loading.
  Await(HomeStorage::SaveObject(AuthData{server->OpenAccount("Joe")}));
  Launch();
  receiveWhileItLoads({search});
  // Waits until the search's screen is opening, so that the cancellation hits it half loaded.
  PlayUntil([] { return FindObjectOfType<TeamPresenter>() && FindObjectOfType<TeamPresenter>()->IsOpening(); });
  ::Push end;
  end.mutable_matchingcanceled();
  HomeWebSocket::I()->Push().Handle(end);
  // Gives a screen that was still loading the time to show up wrongly.
  Play("wait 1");
  EXPECT_FALSE(FindObjectOfType<MatchingPresenter>()) << "the search was over before its screen had loaded";

  reboot();
  receiveWhileItLoads({search});
  Play(R"(await "Footer/Cancel")");
  // Takes the push of a match out before the reboot, to deliver it by hand while the next lobby
  // loads.
  const ::Push match = server->SeatListeners(102).invitations.begin()->second;
  reboot();
  // The search and its match arrive together, before the lobby could show the search. The match
  // must still be entered.
  receiveWhileItLoads({search, match});
  PlayUntil(IsIn<StateBattle>);
  EXPECT_FALSE(GameManager::I()->currentGameState.As<StateBattle>()->regulation.isBattleModeRank);
}

TEST_F(LobbyTest, AGameThatWasStartedAnewFollowsItsRoomToTheMatch) {
  Await(HomeStorage::SaveObject(AuthData{server->OpenAccount("Joe")}));
  Launch();
  PlayUntil(IsIn<StateHomeOnline>);
  ::Home::CreateCustomRoom::Req request;
  request.set_stageid(102);
  request.set_audience(true);
  // The room is made by a bare request, so no screen of this run of the game knows about it and
  // the lobby has to work from the push alone.
  const auto making = HomeRequest::I()->Send<::Home::CreateCustomRoom>(request);
  PlayUntil([&] { return making.IsDone(); });
  ::common::Bullet card;
  // The first bullet of the main deck gets the experience, because cardLevels.front() is checked
  // below.
  card.set_bulletid(UserManager::I()->GetMainBulletIdList().front());
  card.set_exp(1'000'000);
  UserData::I()->Bullet->Overwrite(card);
  ::Push push;
  auto& match = *push.mutable_customroommatchingcompleted();
  // The id must be that of the room just made, as the push refers to it.
  match.set_roomid(making.Result().Body().customroom().roomid());
  match.mutable_gameliftsession()->set_ipaddress("127.0.0.1");
  match.mutable_battleenvironment()->mutable_battlerankinfo();
  HomeWebSocket::I()->Push().Handle(push);
  PlayUntil(IsIn<StateBattle>);
  const auto battle = GameManager::I()->currentGameState.As<StateBattle>();
  // The request asked for a place in the audience, and that role must survive into the battle.
  EXPECT_EQ(battle->regulation.participantType, ParticipantType::Audience);
  EXPECT_GT(battle->battleUserData.cardLevels.front(), 1) << "a card has its level though no menu has loaded the cards";
  EXPECT_EQ(TimesSeen("finishCustomRoom"), 1);
}

TEST_F(LobbyTest, ARoomThatTheTeamLeavesWhileItsScreenLoadsIsNotShown) {
  Enter();
  const Task<> opening = home->ShowCustomBattleRoom({}, ParticipantType::Player);
  // Comes before any frame has run for the opening, so the room is gone by the time its screen is
  // ready.
  TeamManager::I()->OnTeamCustomRoomCanceled({});
  PlayUntil([&] { return opening.IsDone(); });
  // Two more frames, in case the screen appears only after its task has ended.
  RunFrames(2);
  EXPECT_FALSE(FindObjectOfType<CustomBattleRoomPresenter>());
}

TEST_F(LobbyTest, ThreeGangsStandOnTheStreetAndTheOwnOneReactsToATouch) {
  Enter();
  const Ref<HomeGangManager> gangs = HomeGangManager::I();
  const Ref<HomePlayer> first = gangs->Create(1001), second = gangs->Create(1002);
  EXPECT_EQ(std::pair(first->place, second->place), std::pair(HomeLobbyPlace::LEFT, HomeLobbyPlace::RIGHT));

  // The newest change wins, and a gang that this version doesn't know changes nothing.
  const Task<bool> overtaken = first->ChangeActorAsync(GangOf(2));
  // Started while the change to gang 2 is under way. The overtaken change reports false, the
  // newest true.
  const Task<bool> newest = first->ChangeActorAsync(GangOf(3));
  PlayUntil([&] { return overtaken.IsDone() && newest.IsDone(); });
  EXPECT_EQ(std::pair(overtaken.Result(), newest.Result()), std::pair(false, true));
  const Task<bool> unknown = first->ChangeActorAsync(GangOf(999));
  PlayUntil([&] { return unknown.IsDone(); });
  EXPECT_FALSE(unknown.Result());
  // Nor does one of whose body a part can't be read.
  for (const auto& bundle :
       std::filesystem::directory_iterator(Folders::Data() / "ManagedAssetsCache/default/bundles")) {
    // Removing the cached files isn't enough, as they would be downloaded again; the 404 below
    // closes that way too.
    if (bundle.path().filename().string().starts_with("actors_ch_004_cb_ch_hd")) std::filesystem::remove(bundle);
  }
  server->Inject({.on = "content", .times = Fault::Always, .action = Fault::Status{404}});
  const Task<bool> headless = first->ChangeActorAsync(GangOf(4));
  PlayUntil([&] { return headless.IsDone(); });
  EXPECT_FALSE(headless.Result());
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("a part's model is missing")));
  // Still the body of gang 3, the last change that succeeded.
  EXPECT_EQ(first->actor->character.characterId, Game::CharacterId::Anti);
  // A body that was built only in part must not stay beside the old one.
  EXPECT_EQ(first->object->GetAllInChildren<ActorPlayer>().size(), 1u);

  gangs->RemovePlayer(1001);
  // The place on the left is taken again once its gang has left; the one on the right is still
  // occupied.
  EXPECT_EQ(gangs->Create(1003)->place, HomeLobbyPlace::LEFT);

  int touches = 0;
  gangs->Own->OnStartTouchReaction.Add(home.Get(), [&] { ++touches; });
  // The second tap comes while the reaction to the first is running and must not start another.
  Play("wait 1; tap 0.5,0.5; wait 0.1; tap 0.5,0.5");
  EXPECT_EQ(touches, 1);
}

TEST_F(LobbyTest, BadgesWhoseRefreshFailedAreRefreshedAMinuteLater) {
  Enter();
  // Waits for the lobby's own requests, so that the fault hits the refresh below and not one of
  // them.
  PlayUntil([] { return HomeRequest::I()->IsEmpty() && HomeBadgeManager::I()->ReactiveBadge.Value(); });
  server->Inject({.on = "getBadge", .action = Fault::Drop{}});
  const auto badge = HomeBadgeManager::I()->ReactiveBadge.Value();
  Await(HomeBadgeManager::I()->GetAndPublish());
  // A failed refresh keeps the last known badges instead of clearing them.
  EXPECT_EQ(HomeBadgeManager::I()->ReactiveBadge.Value(), badge);
  // Lets the interval of the health check pass in one frame. The test doesn't ask for the badges
  // again, so a changed value proves that the game has.
  RunFrames(1, UserManager::HealthCheckSeconds);
  PlayUntil([&] { return HomeBadgeManager::I()->ReactiveBadge.Value() != badge; });
}

TEST_F(LobbyTest, ManyBadgePushesAtOnceLeadToTwoRequestsOfWhichNoneReachesTheNextAccount) {
  Enter();
  PlayUntil([] { return HomeRequest::I()->IsEmpty() && HomeBadgeManager::I()->ReactiveBadge.Value(); });
  const auto seen = TimesSeen("getBadge");
  for (int i = 0; i < 5; ++i) HomeWebSocket::I()->Push().OnBadgeEvent({});
  PlayUntil([] { return HomeRequest::I()->IsEmpty(); });
  // Five pushes, two requests: one already under way, and one more for everything that came during
  // it.
  EXPECT_EQ(TimesSeen("getBadge"), seen + 2);

  server->Inject({.on = "getBadge", .delay = std::chrono::milliseconds(300)});
  HomeWebSocket::I()->Push().OnBadgeEvent({});
  // The request has to be at the server before the reboot, so that its late answer falls into the
  // next login.
  PlayUntil([&] { return TimesSeen("getBadge") == seen + 3; });
  const auto logins = TimesSeen("login");
  Await(HomeRequest::I()->PrepareReboot());
  PlayUntil([&] { return TimesSeen("login") > logins; });
  // The delayed answer belongs to the session before and must not be published to the new one.
  EXPECT_FALSE(HomeBadgeManager::I()->ReactiveBadge.Value());
}

TEST_F(LobbyTest, ADoubleTapThatClosesAScreenPressesNothingBelow) {
  Enter();
  // The second tap lands where the first did, 0.2 seconds later, when the closed screen no longer
  // covers what lies below.
  const std::string twice = "; wait 0.2; tap ~0,0; wait 1";
  AnnouncePresenter::RunAsSingleView(home).Ignore();
  Play(R"(tap "BackToGame")" + twice);
  home->OpenConfig().Ignore();
  Play(R"(await "ResetConfig")");
  WebViewHelper::ShowSimpleWebView({.html = "Terms"}).Ignore();
  Play(R"(await "Terms"; tap "Close")" + twice);
  EXPECT_TRUE(FindObjectOfType<UIConfig>()) << "its button lies below that of the page";
  Play(R"(tap "Close")" + twice);
  EXPECT_FALSE(FindObjectOfType<UIConfig>());
  // HomeTop is still selected, so no second tap has reached the footer. The next line shows that
  // the footer nevertheless works.
  EXPECT_TRUE(FindObjectNamed("Toggles/HomeTop")->Get<ButtonToggle>()->IsOn());
  Play(R"(tap "Toggles/Gang"; await "UIGangSelect(Clone)/Close")");
}

TEST_F(LobbyTest, AFreeMatchNeedsARankAndRoomForItsVault) {
  Enter();
  const std::string choose = R"(tap "Toggles/Battle"; tap "FreeMatch"; )";
  Play(choose + R"(await "フリーバトルはブロンズ2から遊べます。"; tap "OK"; tap "HomeTop"; gone "FreeMatch")");
  // The best rank decides, not the current one: raising it alone opens the free match.
  UserManager::I()->User().mutable_battlerank()->set_bestrankid(102);
  // Fills every slot, so that a vault won in the match would have no room.
  for (int slot = 0; slot < VaultUtility::SlotCount(); ++slot) {
    ::common::Vault vault;
    vault.set_index(slot);
    vault.set_vaultid(1);
    UserData::I()->Vault->Overwrite(vault);
  }
  Play(choose + R"(tap "金庫を見る"; await "BackToGameButton"; wait 1; key Escape; gone "BackToGameButton")");
  // One free slot is enough. Until here no search has been sent, neither without the rank nor with
  // full slots.
  UserData::I()->Vault->Remove(0);
  EXPECT_EQ(TimesSeen("startMatching"), 0);
  Play(choose + R"(tap "Window/Cancel"; gone "Footer/Cancel")");
  EXPECT_EQ(TimesSeen("startMatching"), 1);
}

TEST_F(LobbyTest, AnInvitationToARoomLeavesASearchItsCancelButton) {
  Enter();
  home->StartTeamMatching(::enm::BATTLE_MODE_FREE, 1, ::enm::MATCHING_MODE_FREE, "7").Ignore();
  Play(R"(await "Footer/Cancel")");
  UrlSchemeReceiver::I()->Receive("jyrn://invite?Type=InviteCustomBattle&MatchingId=7", false);
  // The invitation opens its dialog while the search goes on, and the search's mini game must
  // still be there behind it.
  PlayUntil([] { return bool(FindObjectOfType<MatchingIdInputDialogPresenter>()); });
  EXPECT_TRUE(UIManager::I()->FindMiniGame());
}

TEST_F(LobbyTest, ADownloadLeavesASearchItsMiniGame) {
  // The search and the download share one mini game, so both orders of opening it are tried.
  for (const bool searchesFirst : {true, false}) {
    Enter();
    const auto search = [] { UIMiniGame::OpenForMatching({}, ::enm::BATTLE_MODE_RANK); };
    if (searchesFirst) search();
    // With an empty cache the loading has to fetch its files and lasts long enough for the search
    // to begin meanwhile.
    Assets::ClearCache();
    const Task<bool> loading = StateHomeOnline::LoadDataRequiredForBattle();
    PlayUntil([] { return bool(UIManager::I()->FindMiniGame()); });
    if (!searchesFirst) search();
    EXPECT_FALSE(loading.IsDone());
    PlayUntil([&] { return loading.IsDone(); });
    // The end of the download must not close the mini game, as the search still uses it.
    EXPECT_TRUE(UIManager::I()->IsMiniGameOpen());
  }
}

TEST_F(LobbyTest, TheTutorialBattleIsPlayedAgainOnceItsTablesAreThere) {
  Enter();
  SceneObject::Create("Tutorial")->Add<TutorialManager>();
  home->OpenConfig().Ignore();
  Play(R"(await "BattleTutorial"; wait 1)");
  // The first request for the tables fails, so the battle may begin only after the retry has
  // brought them.
  server->Inject({.on = "masterData", .action = Fault::Status{500}});
  FindObjectNamed("BattleTutorial")->Get<Button>()->Click();
  Play(R"(tap "Retry")");
  PlayUntil(IsIn<StateBattle>);
  EXPECT_EQ(StateBattle::Running()->regulation.rule, Battle::Rule::Tutorial);
}

TEST_F(LobbyTest, ThePlayerMakesOrJoinsAPrivateRoom) {
  Enter();
  const std::string choose = R"(tap "Toggles/Battle"; tap "CustomMatch"; await "Window/Cancel"; wait 0.5; )";
  Play(choose + R"(key Escape; gone "Window/Cancel")");
  // The two buttons are the two choices: OK makes a room and leads to the stages, Cancel asks for
  // the id of an existing one. Leaving altogether is the back key's part.
  Play(choose + R"(tap "Window/OK")");
  PlayUntil([] { return bool(FindObjectOfType<StageSelectPresenter>()); });
  Play(R"(wait 1; key Escape; wait 1)");
  Play(choose + R"(tap "Window/Cancel")");
  PlayUntil([] { return bool(FindObjectOfType<MatchingIdInputDialogPresenter>()); });
}

TEST_F(LobbyTest, AModelsPictureShowsTheNewestGangAndLeavesNothingBehind) {
  Enter();
  const auto countModels = [] { return FindObjectsOfType<ActorPlayer>().size(); };
  // The gangs on the street have models as well, so the picture's own is counted on top of them.
  const size_t onTheStreet = countModels();
  const Ref<SceneObject> picture = SceneObject::Create("Picture", UIManager::I()->GetCanvas(UI::Canvas::Home)->object);
  picture->Add<RectTransform>();
  picture->Add<RawImage>();
  const Ref<ModelView> view = picture->Add<ModelView>();
  view->SetPose({.poseId = 2});
  // Both are started before a frame runs. Gang 3 must win, and the model of gang 2 must not
  // remain, which the count below would show.
  const Task<bool> overtaken = view->Show(GangOf(2)), newest = view->Show(GangOf(3));
  PlayUntil([&] { return overtaken.IsDone() && newest.IsDone(); });
  RunFrames(2);
  EXPECT_EQ(view->Actor()->character.characterId, Game::CharacterId::Anti);
  EXPECT_EQ(countModels(), onTheStreet + 1);
  EXPECT_TRUE(picture->Get<RawImage>()->GetTexture());

  // The picture owns its model: destroying it must bring the count back to that of the street.
  Destroy(picture);
  RunFrames(2);
  EXPECT_EQ(countModels(), onTheStreet);
}

}  // namespace
}  // namespace Qel
