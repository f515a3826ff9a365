#pragma once

#include <deque>
#include <map>
#include <vector>

#include "battle/result/screens/UIBattleResultBase.h"

namespace Qel {

class FillableGraphic;
class PlayableDirector;
class RectTransform;
class Text;

// The last result screen: the battle's dollars fill the gauge of the savings, a vault drops at each full mark, and a
// receipt sums the earnings up.
class UIBattleResultGetItem final : public UIBattleResultBase {
 public:
  // In dollars.
  struct Receipt {
    int64_t thisGameGold = 0;
    int64_t rankedDollar = 0;
    int64_t todayLimitGold = 0;
    int64_t totalGetGold = 0;
    bool isPrime = false;
    bool isOutOfTargetOrder = false;
  };

  void Fields(FieldVisitor& f) override;

  // The savings before and after, and the vaults in the order in which they drop. Fails for an unknown vault.
  Task<> SetupSafetyBox(int64_t valueBefore, int64_t valueAfter, std::vector<int32_t> wonVaultIds);
  void SetReceipt(const Receipt& receipt) const;
  // Whether the receipt is all there.
  bool IsEnableNext() const { return isEnableNext; }

 private:
  Task<> PlayContent() override;
  void ShowSavings(int64_t savings) const;
  void DropNextVault();

  Ref<SceneObject> itemBase;  // the vaults drop below it
  Ref<FillableGraphic> imageSafetyBoxGaugeFill;
  Ref<Text> textSafetyBoxValueToObtain;
  Ref<SceneObject> animMoney;
  Ref<RectTransform> anchorGauge;    // rides on the gauge's tip
  Ref<PlayableDirector> robberExit;  // the robber makes way for the first vault
  Ref<PlayableDirector> directorReceipt;
  Ref<Text> textDate;
  Ref<Text> textThisGameGetGold;
  Ref<Text> textRankedDollar;
  Ref<Text> textTodayGetGoldLimit;
  Ref<Text> textTotalGetGold;
  Ref<SceneObject> primeCheck;
  Ref<SceneObject> primeX2Icon;

  int64_t savingsBefore = 0;
  int64_t savingsAfter = 0;
  int64_t dollarToObtainVault = 0;
  std::deque<int32_t> vaultIds;  // still to drop
  std::map<int32_t, Ref<SceneObject>> dropEffects;
  bool isEnableNext = false;
};

}  // namespace Qel
