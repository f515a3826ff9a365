/*
 * Runs the series of greetings that the lobby shows by itself, one after the other. Prepare
 * fetches the popups from the server, and once the view has opened, ProcessLoginPopups goes
 * through the steps, each of which decides whether it has anything to show. Bonuses come from the
 * server's answer, level, rank and vault messages from the battle result, which may be null, and
 * news and membership from user data checked against what is saved on the device.
 */
#include "home/inbox/LoginPopup.h"

#include "core/OpenViewCancelledException.h"
#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "home/inbox/AccountLevelUpDialog.h"
#include "home/inbox/Announce.h"
#include "home/inbox/AnnounceSaveData.h"
#include "home/inbox/LoginBonus1Day.h"
#include "home/inbox/LoginBonus7Days.h"
#include "home/inbox/ReviewInductionDialog.h"
#include "home/inbox/VipInductionDialog.h"
#include "home/inbox/VipStatusSaveData.h"
#include "home/lobby/BattleRankUpDialog.h"
#include "home/phone/PhoneMenu.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

const Registered<LoginPopupView, LoginPopupPresenter> registered;
const Option noGreeting("no-greeting", "", "leave out what the lobby shows by itself, such as the login bonus");

// A part of an answer, which it keeps alive.
template <class Part, class Whole>
std::shared_ptr<const Part> PartOf(const std::shared_ptr<const Whole>& answer, const Part& part) {
  // The pointer shares ownership of the whole answer but points at the part, so nothing is copied.
  // The part has to lie inside that answer.
  return {answer, &part};
}

bool IsToday(int64_t time) {
  const int64_t now = ServerDateTime::I()->NowUnixTime();
  // Compares calendar days, not a span of 24 hours: a time just before midnight is no longer today
  // a few minutes later. A stored 0, meaning never, is another day as well.
  return ServerDateTime::FromUnixTimeToDateString(time) == ServerDateTime::FromUnixTimeToDateString(now);
}

bool HasRisen(const ::common::BattleRank& before, const ::common::BattleRank& after) {
  const Ref<BattleRankCatalog> ranks = BattleRankCatalog::I();
  // The old rank is the one held just before the battle. Both the current and the best rank
  // afterwards have to be higher; the best rank from before isn't considered.
  const ::BattleRank::Item& old = ranks->GetById(before.rankid());
  return BattleRankExt::IsHigher(ranks->GetById(after.bestrankid()), old) &&
         BattleRankExt::IsHigher(ranks->GetById(after.rankid()), old);
}

bool IsPhoneOpen() {
  const Ref<PhoneMenuView> phone = FindObjectOfType<PhoneMenuView>();
  // A phone that is still opening doesn't count yet.
  return phone && phone->State() == BaseView::ViewState::OPENED;
}

// Plays the first of the lessons that the player hasn't had, if the rank is high enough for it.
Task<> TeachRank(int rankId) {
  struct Lesson {
    int32_t id;
    int lowestRankId;
    TutorialTrigger trigger;
  };
  // The order matters, as only the first lesson not yet cleared is considered. At rank 104 with
  // nothing cleared, GangAction is played and GangSkill is left for a later rise. At 103 with
  // GangAction cleared, GangSkill is next but needs 104, so nothing is played.
  constexpr Lesson Lessons[] = {{::enm::TUTORIAL_ID_HOME_GANGACTION, 103, TutorialTrigger::GangAction},
                                {::enm::TUTORIAL_ID_HOME_GANGSKILL, 104, TutorialTrigger::GangSkill},
                                {::enm::TUTORIAL_ID_HOME_BULLETBOMB, 105, TutorialTrigger::BulletBomb},
                                {::enm::TUTORIAL_ID_HOME_TEAMBATTLE, 201, TutorialTrigger::TeamBattle}};
  const Ref<TutorialManager> tutorial = TutorialManager::I();
  if (!tutorial) co_return;
  const auto* next =
      std::ranges::find_if(Lessons, [&](const Lesson& lesson) { return !tutorial->IsClearedTutorial(lesson.id); });
  if (next == std::end(Lessons) || rankId < next->lowestRankId) co_return;
  const Task<> lesson = tutorial->PlayTutorial(next->trigger);
  // The team battle lesson isn't waited for, so the caller goes on while the others hold it up.
  if (next->trigger != TutorialTrigger::TeamBattle) co_await lesson;
}

}  // namespace

Task<> LoginPopupPresenter::Show(UIOwner owner, Input battleResult) {
  // Leaving before the view is opened also saves the request to the server.
  if (noGreeting) co_return;
  co_await UIManagerExtension::Show<LoginPopupPresenter>(UI::Canvas::Modal, HomeUI::LOGIN_POPUP, owner,
                                                         std::move(battleResult));
}

LoadSet LoginPopupPresenter::RequiredMasterData() const { return {ParamAllCatalog::I(), BattleRankCatalog::I()}; }

void LoginPopupPresenter::Setup() {
  view->OnViewOpened.Add(this, [this] { ProcessLoginPopups().EndWith(this).Ignore(); });
}

Task<> LoginPopupPresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetPopup>(HomeRequestOption::Cancellation(), {});
  // Without an answer there is nothing to greet with, so the exception calls off the opening of
  // the view.
  if (answer.Failed()) throw OpenViewCancelledException();
  // Shared ownership lets the bonus screens hold on to parts of the answer through PartOf.
  popupParams = std::make_shared<const ::Home::GetPopup_Res>(answer.Body());
}

Task<> LoginPopupPresenter::ProcessLoginPopups() {
  using Self = LoginPopupPresenter;
  // The steps run in this order, and each is awaited before the next begins. A new one has to take
  // no arguments and return Task<>.
  for (const auto step : {&Self::ShowLoginBonuses, &Self::ShowNews, &Self::ShowAccountLevels, &Self::ShowBattleRank,
                          &Self::ShowFullVaults, &Self::ShowMembership}) {
    // An ordinary exception costs only the step that threw it, and the next one still runs. Within
    // that step the rest is lost: if one login bonus fails, the bonuses after it are not shown.
    const Outcome<void> outcome = co_await Try((this->*step)());
    if (outcome) continue;
    if (!outcome.FailedWith<std::exception>()) co_return;  // the player has left the lobby
    Log::Warning("a greeting is left out: {}", Log::Describe(outcome.failure));
  }
  CloseWith(true);
}

Task<> LoginPopupPresenter::ShowLoginBonuses() {
  const auto showDay = [this](LoginBonus1DayParams bonus) {
    return UIManagerExtension::Show<LoginBonus1DayPresenter>(UI::Canvas::Modal, HomeUI::LOGIN_BONUS_1DAY, view->owner,
                                                             std::move(bonus));
  };
  // The designated initializer leaves the other pointer null, by which the screen tells a plain
  // bonus from a daily one.
  for (const auto& bonus : popupParams->loginbonus()) co_await showDay({.loginBonus = PartOf(popupParams, bonus)});
  if (popupParams->has_dailyloginbonus())
    co_await showDay({.dailyLoginBonus = PartOf(popupParams, popupParams->dailyloginbonus())});
  for (const auto& bonus : popupParams->sevendaysloginbonus()) {
    co_await UIManagerExtension::Show<LoginBonus7DaysPresenter>(UI::Canvas::Modal, HomeUI::LOGIN_BONUS_7DAYS,
                                                                view->owner, PartOf(popupParams, bonus));
  }
}

// Once a day, if some are new.
Task<> LoginPopupPresenter::ShowNews() {
  const auto information = UserData::I()->GetInformation();
  AnnounceSaveData seen = AnnounceSaveData::Load();
  if (!information || IsToday(seen.lastTimePopupOpened)) co_return;
  // Only news flagged as popup can open the screen, though it then lists the others as well.
  const bool isNew = std::ranges::any_of(
      information->news(), [&seen](const auto& news) { return news.popup() && !seen.HasSeen(news.id()); });
  if (!isNew) co_return;
  seen.lastTimePopupOpened = ServerDateTime::I()->NowUnixTime();
  // Saved before the screen opens, so the day counts as used even if the game ends meanwhile. The
  // screen loads this data again when it closes and keeps the time.
  seen.Save();
  co_await AnnouncePresenter::RunAsSingleView(view->owner);
}

Task<> LoginPopupPresenter::ShowAccountLevels() {
  if (!input) co_return;
  for (const auto& reached : input->accountreward()) {
    co_await UIManagerExtension::Show<AccountLevelUpDialogPresenter>(UI::Canvas::Modal, HomeUI::ACCOUNT_LEVEL_UP_DIALOG,
                                                                     view->owner, PartOf(input, reached));
  }
}

Task<> LoginPopupPresenter::ShowBattleRank() {
  if (!input || !input->has_rankbattleresult()) co_return;
  // These references point into the battle result, which input keeps alive across the waits below.
  const auto& before = input->rankbattleresult().battlerankbefore();
  const auto& after = input->rankbattleresult().battlerankoverrite();
  if (!HasRisen(before, after)) co_return;
  co_await UIManagerExtension::Show<BattleRankUpDialogPresenter>(UI::Canvas::Modal, HomeUI::BATTLE_RANK_UP_DIALOG,
                                                                 view->owner, {before.rankid(), after.rankid()});
  co_await TeachRank(after.rankid());

  const ::ParamAll::Item& review = ParamAllCatalog::I()->GetByKey("REVIEW_LEADING_GOOGLE");
  // The rank has to match exactly: with a param02 of 105, a rise to 105 asks for a review, but a
  // rise from 104 straight to 106 doesn't. A param01 of 0 turns the question off.
  if (!popupParams->leadreview() || review.param01() == 0 || after.rankid() != int(review.param02())) co_return;
  co_await UIManagerExtension::Show<ReviewInductionDialogPresenter>(UI::Canvas::Modal, HomeUI::REVIEW_INDUCTION_DIALOG,
                                                                    view->owner);
}

Task<> LoginPopupPresenter::ShowFullVaults() {
  if (!input || input->rewardvault().overflowvaultid().empty()) co_return;
  const float slots = ParamAllCatalog::I()->GetByKey("VAULT_01").param02();
  const bool wantsToSee = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommon::VAULT_SLOT_IS_FULL_INFO, slots), TextOf(TextUICommon::VAULT_SLOT_IS_FULL_INFO_GO),
      TextOf(TextUICommon::VAULT_SLOT_IS_FULL_INFO_CLOSE), UI::Canvas::Modal);
  if (!wantsToSee) co_return;
  // The phone stays open below whatever follows.
  const Task<> visit = UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::HOME_MENU, view->owner);
  while (!visit.IsDone() && !IsPhoneOpen()) co_await NextFrame();
}

// Tells that the membership has ended, or soon will: each once, even if the game is killed meanwhile.
Task<> LoginPopupPresenter::ShowMembership() {
  if (!UserManager::I()->User().has_vip()) co_return;
  const ::common::VipLicense& license = UserManager::I()->User().vip();
  const int64_t secondsLeft = license.enddate() - ServerDateTime::I()->NowUnixTime();
  // Converted before multiplying, so whole days are counted in 64 bits. A param01 of 3 gives three
  // days in seconds.
  const int64_t notice = int64_t(ParamAllCatalog::I()->GetByKey("VIP_ACCOUNT_01").param01()) * SecondsOfADay;
  // A licence shorter than the notice would be about to end from its first moment, so it gets no
  // early warning: with a notice of 3 days, a 2-day licence gets none, while a 30-day one does
  // once less than 3 days are left.
  const bool isLongEnough = license.enddate() - license.startdate() >= notice;

  VipStatusSaveData told = VipStatusSaveData::Load();
  // An end date of 0 is not taken for a membership that has ended.
  const bool hasEnded = !told.isShowVipExpireDlg && license.enddate() != 0 && secondsLeft <= 0;
  const bool endsSoon =
      !told.isShowVipExpireNoticeDlg && secondsLeft < notice && isLongEnough && UserManager::I()->IsVipUser();
  if (!hasEnded && !endsSoon) co_return;
  told.isShowVipExpireDlg |= hasEnded;
  // Set in both cases: after the end, an early warning would make no sense. The flag for the end
  // is set only when it is told, so a player who has been warned still hears of the end later.
  told.isShowVipExpireNoticeDlg = true;
  told.Save();
  co_await UIManagerExtension::Show<VipInductionDialogPresenter>(UI::Canvas::Modal, HomeUI::VIP_INDUCTION_DIALOG, this,
                                                                 hasEnded);
}

}  // namespace Qel
