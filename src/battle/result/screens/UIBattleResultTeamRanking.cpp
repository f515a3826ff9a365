#include "battle/result/screens/UIBattleResultTeamRanking.h"

#include "audio/SoundManager.h"
#include "battle/result/screens/ParticipantView.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "proto/tables/ParamAll.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

const Registered<UIBattleResultTeamRanking, UIBattleResultTeamRankingItem> rankingClasses;

constexpr size_t RowsPerFrame = 5;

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
  f("rootContents", rootContents);
  f("defaultItemOtherRank", defaultItemOtherRank);
  f("personalResult", personalResult);
}

Task<> UIBattleResultTeamRanking::SetTeamRankingDatas(std::vector<Battle::UserContext> sortedUserContexts,
                                                      int32_t ownObjectId) {
  for (size_t i = 0; i < sortedUserContexts.size(); ++i) {
    const Battle::UserContext& context = sortedUserContexts[i];
    const bool isOwn = context.result.objectId == ownObjectId;
    const bool isOnPodium = i < topPlayers.size();
    const auto show = [&context](ParticipantView& view) {
      view.ShowResult(context);
      view.object->SetActive(true);
    };
    if (isOnPodium) show(*topPlayers[i]);
    if (isOwn) show(*personalResult);
    isOwnPlaceOnPodium |= isOwn && isOnPodium;

    const auto row = Instantiate(*defaultItemOtherRank, rootContents)->Get<UIBattleResultTeamRankingItem>();
    show(*row->object->Get<ParticipantView>());
    row->cursorPlate->SetActive(isOwn);
    // Bots have no user id.
    const int64_t userId = context.userData.userId;
    if (followedIdSet && userId > 0 && !UserManager::I()->IsMySelf(userId)) OfferJudgements(*row, userId, isOnPodium);
    if ((i + 1) % RowsPerFrame == 0) co_await NextFrame();
  }
}

Task<> UIBattleResultTeamRanking::PlayContent() {
  SoundManager::I()->PlaySe(isOwnPlaceOnPodium ? "Sound/SE/Battle/se_result_win" : "Sound/SE/Battle/se_result_stamp");
  return {};
}

void UIBattleResultTeamRanking::OfferJudgements(UIBattleResultTeamRankingItem& row, int64_t userId, bool isOnPodium) {
  row.rootToggles->SetActive(true);
  Collect(*row.toggleGood, goodIdList, userId);
  Collect(*row.toggleReport, badIdList, userId);

  const Ref<Toggle> follow = row.toggleFollow;
  if (followedIdSet->contains(userId)) {
    follow->SetIsOnWithoutNotify(true);
    follow->SetInteractable(false);
  } else {
    follow->onValueChanged.Add(this, [this, follow, userId](bool isOn) {
      const auto limit = size_t(ParamAllCatalog::I()->GetByKey("FRIEND_01").param01());
      std::erase(followIdList, userId);
      if (!isOn) return;
      if (followedIdSet->size() + followIdList.size() < limit) return followIdList.push_back(userId);
      RefuseFollow(follow).EndWith(this).Ignore();
    });
  }

  if (!isOnPodium) return;
  rootTopButtons->SetActive(true);
  buttonTopFollow->onClick.Add(this, [follow] { follow->SetIsOn(true); });
  buttonTopGood->onClick.Add(this, [good = row.toggleGood] { good->SetIsOn(true); });
}

void UIBattleResultTeamRanking::Collect(Toggle& toggle, std::vector<int64_t>& ids, int64_t userId) {
  toggle.onValueChanged.Add(this, [&ids, userId](bool isOn) {
    std::erase(ids, userId);
    if (isOn) ids.push_back(userId);
  });
}

Task<> UIBattleResultTeamRanking::RefuseFollow(Ref<Toggle> toggle) {
  co_await DialogHelper::ShowInformationDialog(TextOf(TextType::TextUIBattle, KeyHash("RESULT_FOLLOW_LIMIT")),
                                               UI::Canvas::System);
  toggle->SetIsOnWithoutNotify(false);
}

}  // namespace Qel
