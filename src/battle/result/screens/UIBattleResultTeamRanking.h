#pragma once

#include <set>
#include <vector>

#include "battle/result/screens/UIBattleResultBase.h"
#include "battle/session/UserContext.h"

namespace Qel {

class ParticipantView;
class ScrollView;
class Toggle;

// One row of the ranking. The ParticipantView on its object shows the player.
class UIBattleResultTeamRankingItem final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> cursorPlate;
  Ref<SceneObject> rootToggles;
  Ref<Toggle> toggleFollow;
  Ref<Toggle> toggleGood;
  Ref<Toggle> toggleReport;
};

// The first result screen: the best three on a podium, all players in their order, and the viewer's own result. After a
// hosted battle the viewer may follow, praise or report the other users.
class UIBattleResultTeamRanking final : public UIBattleResultBase {
 public:
  enum class AnimState { Idle_BeforeShow, UI_In, Idle_WaitUserNext, UI_Out, Finish };

  void Fields(FieldVisitor& f) override;

  // The best first. It fills the podium, and destroys the rows made before.
  void SetTeamRankingDatas(std::vector<Battle::UserContext> sorted);
  // The users whom the viewer follows already.
  void SetFollowedIdList(const std::vector<int64_t>& ids) { followedIdSet = {ids.begin(), ids.end()}; }
  // Makes the rows, so many in each frame.
  Task<> InstantiateTeamRankingDatas(size_t limitDataPerFrame);
  // Marks that row, if it exists, and the player's team mates. The list will open with that row in sight.
  void SetCursor(ptrdiff_t dataIndex);
  void SetPersonalResultData(const Battle::UserContext& context) const;

  void StartInAnimation() override;
  void StartOutAnimation() override;

  bool offersJudgements = false;  // set it before the rows are made
  // User ids, in the order in which they were switched on.
  std::vector<int64_t> followIdList;
  std::vector<int64_t> goodIdList;
  std::vector<int64_t> badIdList;

 private:
  void SetupInternal() override;
  void UpdateAnimation() override;
  void ChangeAnimationState(AnimState next);
  void OfferJudgements(UIBattleResultTeamRankingItem& row, int64_t userId, bool isOnPodium);
  void Collect(Toggle& toggle, std::vector<int64_t>& ids, int64_t userId);
  Task<> RefuseFollow(Ref<Toggle> toggle);

  std::vector<Ref<ParticipantView>> topPlayers;
  Ref<SceneObject> rootTopButtons;
  Ref<Button> buttonTopFollow;
  Ref<Button> buttonTopGood;
  Ref<ScrollView> scrollView;
  Ref<SceneObject> rootContents;
  Ref<SceneObject> defaultItemOtherRank;
  Ref<ParticipantView> personalResult;

  AnimState animState = AnimState::Idle_BeforeShow;
  std::vector<Battle::UserContext> sortedUserContexts;
  std::vector<Ref<UIBattleResultTeamRankingItem>> instantiatedObjects;
  std::set<int64_t> followedIdSet;
  float listPosition = 1;  // where the list opens; 1 is its top
  bool isOwnPlaceOnPodium = false;
};

}  // namespace Qel
