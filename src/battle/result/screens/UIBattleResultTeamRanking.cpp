/*
 * Shows the ranking of a battle and collects the viewer's judgements of other users.
 * SetTeamRankingDatas takes the sorted players and fills the podium, InstantiateTeamRankingDatas
 * makes a row for each, and SetCursor then marks the viewer's team and chooses where the list
 * opens. Players and rows are matched by index throughout, so these calls belong in that order,
 * with the row task finished before SetCursor. The toggles on the rows write user ids into the
 * three public lists, from which the owner of the screen can read them.
 */
#include "battle/result/screens/UIBattleResultTeamRanking.h"

#include "audio/SoundManager.h"
#include "battle/result/screens/ParticipantView.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/scroll/ScrollView.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

const Registered<UIBattleResultTeamRanking, UIBattleResultTeamRankingItem> rankingClasses;

// The view is filled before it is switched on. This also brings back a podium place that an
// earlier, shorter ranking had hidden.
void ShowOn(ParticipantView& view, const Battle::UserContext& context) {
  view.ShowResult(context);
  view.object->SetActive(true);
}

}  // namespace

void UIBattleResultTeamRankingItem::Fields(FieldVisitor& f) {
  f("cursorPlate", cursorPlate);
  f("rootToggles", rootToggles);
  f("toggleFollow", toggleFollow);
  f("toggleGood", toggleGood);
  f("toggleReport", toggleReport);
}

void UIBattleResultTeamRanking::Fields(FieldVisitor& f) {
  UIBattleResultBase::Fields(f);
  f("topPlayers", topPlayers);
  f("rootTopButtons", rootTopButtons);
  f("buttonTopFollow", buttonTopFollow);
  f("buttonTopGood", buttonTopGood);
  f("scrollView", scrollView);
  f("rootContents", rootContents);
  f("defaultItemOtherRank", defaultItemOtherRank);
  f("personalResult", personalResult);
}

void UIBattleResultTeamRanking::SetupInternal() {
  defaultItemOtherRank->SetActive(false);
  ChangeAnimationState(AnimState::Idle_BeforeShow);
}

void UIBattleResultTeamRanking::SetTeamRankingDatas(std::vector<Battle::UserContext> sorted) {
  sortedUserContexts = std::move(sorted);
  // Places without a player are hidden: two players on a podium of three leave the last one dark.
  for (size_t i = 0; i < topPlayers.size(); ++i) {
    i < sortedUserContexts.size() ? ShowOn(*topPlayers[i], sortedUserContexts[i])
                                  : topPlayers[i]->object->SetActive(false);
  }
  // The list is emptied before the rows are destroyed, so it holds no reference to a destroyed
  // row.
  for (const auto& row : std::exchange(instantiatedObjects, {})) Destroy(row->object);
}

// Spreads the work over frames: ten players with a limit of 4 pause after the fourth and the
// eighth row. The limit must be above zero, as it is a divisor. The followed users have to be
// known by now, because the toggles are prepared along with the rows.
Task<> UIBattleResultTeamRanking::InstantiateTeamRankingDatas(size_t limitDataPerFrame) {
  for (size_t i = 0; i < sortedUserContexts.size(); ++i) {
    const auto row = Instantiate(*defaultItemOtherRank, rootContents)->Get<UIBattleResultTeamRankingItem>();
    instantiatedObjects.push_back(row);
    ShowOn(*row->object->Get<ParticipantView>(), sortedUserContexts[i]);
    row->cursorPlate->SetActive(false);
    // Bots have no user id.
    const int64_t userId = sortedUserContexts[i].userData.userId;
    // The viewer gets no toggles on their own row.
    if (offersJudgements && userId > 0 && !UserManager::I()->IsMySelf(userId))
      OfferJudgements(*row, userId, i < topPlayers.size());
    if ((i + 1) % limitDataPerFrame == 0) co_await NextFrame();
  }
}

void UIBattleResultTeamRanking::SetCursor(ptrdiff_t dataIndex) {
  if (dataIndex < 0 || dataIndex >= std::ssize(instantiatedObjects)) return;
  const int32_t teamId = sortedUserContexts[dataIndex].result.teamId;
  for (size_t i = 0; i < instantiatedObjects.size(); ++i) {
    // The marked row belongs to the same team, so it gets the mate plate as well as the cursor.
    if (sortedUserContexts[i].result.teamId != teamId) continue;
    instantiatedObjects[i]->object->Get<ParticipantView>()->matePlate->SetActive(true);
    if (i < topPlayers.size()) topPlayers[i]->matePlate->SetActive(true);
  }
  instantiatedObjects[dataIndex]->cursorPlate->SetActive(true);
  // A place on the podium leaves the list at its top and selects the winning sound later.
  // Otherwise the index becomes a scroll share: in ten rows, index 3 gives 1 - 3/9, about 0.67,
  // and the last row gives 0.
  isOwnPlaceOnPodium = dataIndex < std::ssize(topPlayers);
  // With this share of the way scrolled, that row is always in sight.
  if (!isOwnPlaceOnPodium) listPosition = 1 - float(dataIndex) / float(instantiatedObjects.size() - 1);
}

void UIBattleResultTeamRanking::SetPersonalResultData(const Battle::UserContext& context) const {
  ShowOn(*personalResult, context);
}

void UIBattleResultTeamRanking::StartInAnimation() {
  UIBattleResultBase::StartInAnimation();
  // The position is applied here, so SetCursor has to come before the entrance.
  scrollView->SetNormalizedPosition(1, listPosition);
  ChangeAnimationState(AnimState::UI_In);
}

void UIBattleResultTeamRanking::StartOutAnimation() {
  UIBattleResultBase::StartOutAnimation();
  ChangeAnimationState(AnimState::UI_Out);
}

void UIBattleResultTeamRanking::ChangeAnimationState(AnimState next) {
  animState = next;
  animTimeSec = 0;
}

void UIBattleResultTeamRanking::UpdateAnimation() {
  if (animState == AnimState::UI_In && animTimeSec >= ANIM_IN_TIME_SEC) {
    EndInAnimation();
    SoundManager::I()->PlaySe(isOwnPlaceOnPodium ? "Sound/SE/Battle/se_result_win" : "Sound/SE/Battle/se_result_stamp");
    ChangeAnimationState(AnimState::Idle_WaitUserNext);
  } else if (animState == AnimState::UI_Out && animTimeSec >= ANIM_OUT_TIME_SEC) {
    ChangeAnimationState(AnimState::Finish);
    EndOutAnimation();
  }
}

void UIBattleResultTeamRanking::OfferJudgements(UIBattleResultTeamRankingItem& row, int64_t userId, bool isOnPodium) {
  row.rootToggles->SetActive(true);
  Collect(*row.toggleGood, goodIdList, userId);
  Collect(*row.toggleReport, badIdList, userId);

  const Ref<Toggle> follow = row.toggleFollow;
  // Users followed before are shown as on and locked. They get no handler, so they do not enter
  // followIdList.
  if (followedIdSet.contains(userId)) {
    follow->SetIsOnWithoutNotify(true);
    follow->SetInteractable(false);
  } else {
    follow->onValueChanged.Add(this, [this, follow, userId](bool isOn) {
      const auto limit = size_t(ParamAllCatalog::I()->GetByKey("FRIEND_01").param01());
      // Removing the id first keeps it from counting against the limit or appearing twice.
      std::erase(followIdList, userId);
      if (!isOn) return;
      // Earlier and new follows count together: with a limit of 50, 48 followed and 2 newly
      // chosen, the next one is refused.
      if (followedIdSet.size() + followIdList.size() < limit) return followIdList.push_back(userId);
      RefuseFollow(follow).EndWith(this).Ignore();
    });
  }

  if (!isOnPodium) return;
  rootTopButtons->SetActive(true);
  // The podium buttons work through the toggles of the rows, so the same handlers and the follow
  // limit apply. The buttons are shared, so one click reaches each user on the podium who was
  // offered judgements. They only switch on; taking a choice back is done in the row.
  buttonTopFollow->onClick.Add(this, [follow] { follow->SetIsOn(true); });
  buttonTopGood->onClick.Add(this, [good = row.toggleGood] { good->SetIsOn(true); });
}

// Keeps `ids` free of duplicates and in the order of switching on: 7 on, 9 on, 7 off, 7 on leaves
// 9, 7. The handler holds a reference to the list, so it must be one that lives as long as the
// screen, such as its members.
void UIBattleResultTeamRanking::Collect(Toggle& toggle, std::vector<int64_t>& ids, int64_t userId) {
  toggle.onValueChanged.Add(this, [&ids, userId](bool isOn) {
    std::erase(ids, userId);
    if (isOn) ids.push_back(userId);
  });
}

Task<> UIBattleResultTeamRanking::RefuseFollow(Ref<Toggle> toggle) {
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUIBattle::RESULT_FOLLOW_LIMIT), UI::Canvas::System);
  // The refused id was not added to the list, so the toggle goes back without calling its handler.
  toggle->SetIsOnWithoutNotify(false);
}

}  // namespace Qel
