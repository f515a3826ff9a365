/*
 * Fills and switches the window that is shown during matching or loading. OpenForMatching passes
 * its arguments through UIManager to Open, which sets up the profile, the texts and the cancel
 * button; OpenLoading turns the same window into a progress display, and Close hides it. Open
 * stores the cancel action, and a click on the button runs it as a task through Cancel. The back
 * key only brings up a message.
 */
#include "minigame/UIMiniGame.h"

#include "battle/hud/deck/BulletIcon.h"
#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/input/Input.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"
#include "online/user/UserData.h"
#include "proto/enumeration.pb.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {
namespace {

const Registered<UIMiniGame> registered;

}  // namespace

void UIMiniGame::OpenForMatching(std::optional<Battle::UserData> userData, ::enm::BattleMode battleMode,
                                 CancelAction onClickCancel) {
  // Everything is captured by value, because the window may have to be loaded first and the
  // callback can then run after this function has returned. The cast relies on the window that
  // UIManager opens being a UIMiniGame.
  UIManager::I()->OpenMiniGame([=, userData = std::move(userData)](IMiniGameWindow& window) {
    static_cast<UIMiniGame&>(window).Open(userData, battleMode, onClickCancel);
  });
}

void UIMiniGame::Fields(FieldVisitor& f) {
  f("rootMatching", rootMatching);
  f("rootPlayerProfile", rootPlayerProfile);
  f("imageCharacter", portrait.image);
  f("bulletIcons", bulletIcons);
  f("textMatching", textMatching);
  f("textCautionMessage", textCautionMessage);
  f("textObtainableDollar", textObtainableDollar);
  f("buttonCancel", buttonCancel);
  f("rootFooter", rootFooter);
  f("rootLoading", rootLoading);
  f("imageLoadProgress", imageLoadProgress);
}

void UIMiniGame::OnCreate() {
  // The task is tied to this component, so that it does not go on using members after the
  // component has gone.
  buttonCancel->onClick.Add(this, [this] { Cancel().EndWith(this).Ignore(); });
}

// One thumb jumps while the other one dashes.
void UIMiniGame::OnEnable() { Input::I()->multiTouchEnabled = true; }
void UIMiniGame::OnDisable() {
  if (IHomeState::IsRunning()) Input::I()->multiTouchEnabled = false;  // a battle that has begun needs it
}

void UIMiniGame::Open(const std::optional<Battle::UserData>& userData, ::enm::BattleMode battleMode,
                      CancelAction cancelAction) {
  UIManager::I()->RegisterBackKeyHandler(this);
  // Cleared first, so that the portrait of an earlier opening does not stay when there is no user
  // data or no character in it.
  portrait.Clear();
  if (userData) ShowProfile(*userData);
  rootPlayerProfile->SetActive(userData.has_value());
  ShowTexts(battleMode);
  rootMatching->SetActive(true);
  onClickCancel = std::move(cancelAction);
  // Cancel calls the action without testing it, and an empty std::function would throw. The footer
  // is therefore shown only if there is one.
  SetActiveRootFooter(bool(onClickCancel));
  rootLoading->SetActive(false);
  // Activated last, once all the contents are in place.
  object->SetActive(true);
  // If a teammate has begun the search, it comes unasked, under a finger that may be pressing something else.
  SitOutDoubleTap(rootFooter->Get<CanvasGroup>()).EndWith(this).Ignore();
}

void UIMiniGame::ShowProfile(const Battle::UserData& userData) {
  if (userData.characterCustomData) portrait.Load(userData.characterCustomData->PortraitImagePath());
  // The three lists are parallel. The shortest sets the count, so that each index is valid in all
  // of them: 5 ids, 5 levels and 4 limit breaks give 4 cards. The loop below is also bounded by
  // the number of icons.
  const size_t cards =
      std::min({userData.cardIds.size(), userData.cardLevels.size(), userData.cardLimitBreakCounts.size()});
  for (size_t i = 0; i < std::min(cards, bulletIcons.size()); ++i)
    bulletIcons[i]->Setup(userData.cardIds[i], userData.cardLevels[i], userData.cardLimitBreakCounts[i]);
}

void UIMiniGame::ShowTexts(::enm::BattleMode battleMode) const {
  using enum TextUIBattle;
  const auto show = [&](TextUIBattle message, TextUIBattle caution, const std::string& dollars) {
    textMatching->SetText(TextOf(message));
    textCautionMessage->SetText(TextOf(caution));
    textObtainableDollar->SetText(dollars);
    // The parent is switched, not just the text, so that what surrounds the amount goes with it.
    textObtainableDollar->object->Parent()->SetActive(!dollars.empty());
  };
  // A lambda, so that UserData is asked only in the modes that show the amount.
  const auto dollars = [] { return "＄  " + FormatValue(UserData::I()->GetAvailableDollar(), "#,0"); };
  if (battleMode == ::enm::BATTLE_MODE_CUSTOM)
    show(MINI_GAME_CUSTOM_BATTLE_MATCHING_MESSAGE, MINI_GAME_CUSTOM_BATTLE_MATCHING_CAUTION, "");
  if (battleMode == ::enm::BATTLE_MODE_RANK)
    show(MINI_GAME_RANK_BATTLE_MATCHING_MESSAGE, MINI_GAME_RANK_BATTLE_MATCHING_CAUTION, dollars());
  if (battleMode == ::enm::BATTLE_MODE_FREE)
    show(MINI_GAME_FREE_BATTLE_MATCHING_MESSAGE, MINI_GAME_FREE_BATTLE_MATCHING_CAUTION, dollars());
}

void UIMiniGame::OpenLoading() {
  // Reset before the bar is shown, or it would start with the fill of an earlier download.
  SetLoadingProgress(0);
  rootLoading->SetActive(true);
  rootMatching->SetActive(false);
  rootPlayerProfile->SetActive(false);
  SetActiveRootFooter(false);
  object->SetActive(true);
}

void UIMiniGame::SetLoadingProgress(float progress) const { imageLoadProgress->SetFillAmount(progress); }

void UIMiniGame::Close() {
  UIManager::I()->UnregisterBackKeyHandler(this);
  rootLoading->SetActive(false);
  object->SetActive(false);
  portrait.Clear();
}

void UIMiniGame::OnPressBackKey() { ToastUtility::ShowToastMessage(TextOf(TextUICommon::BACK_KEY_IS_INVALID)); }

Task<> UIMiniGame::Cancel() {
  // Blocks a second click while the action is still running.
  buttonCancel->SetInteractable(false);
  // Runs however the task ends, by return, by exception or by being dropped halfway. The button
  // may be gone by then, hence a captured reference of its own, which is tested, in place of the
  // member.
  const Finally done([button = buttonCancel] {
    if (button) button->SetInteractable(true);
  });
  const CancelAction action = onClickCancel;  // a new opening may replace it meanwhile
  co_await action();
}

}  // namespace Qel
