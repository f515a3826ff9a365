#pragma once

#include <deque>
#include <map>
#include <span>
#include <vector>

#include "battle/result/screens/UIBattleResultBase.h"

namespace Qel {

class FillableGraphic;
class PlayableDirector;
class RectTransform;
class Text;
class TextLocalization;

// The last result screen: the battle's dollars fill the gauge of the savings, a vault drops at each full mark, and a
// receipt sums the earnings up.
class UIBattleResultGetItem final : public UIBattleResultBase {
 public:
  enum class AnimState { Idle_BeforeShow, UI_In, SafetyBoxGauge, Receipt, Idle_WaitUserNext, UI_Out, Finish };
  static constexpr float GAUGE_FILL_DURATION_UNIT = 2;  // seconds for one vault's worth of dollars

  // In dollars.
  struct Receipt {
    int64_t thisGameGold = 0;
    int64_t rankedDollar = 0;
    int64_t todayLimitGold = 0;
    int64_t totalGetGold = 0;
    bool isPrime = false;
    bool isOutOfTargetOrder = false;
    bool isTutorial = false;  // which pays a fixed reward, whatever was robbed
  };

  void Fields(FieldVisitor& f) override;

  // The savings before and after, and the vaults in the order in which they drop. Fails for an unknown vault.
  Task<> SetupSafetyBox(int64_t valueBefore, int64_t valueAfter, std::vector<int32_t> wonVaultIds);
  // What the screen tells when a vault drops. The player keeps only the vaults that they had a free slot for.
  void SetKeptVaults(std::span<const int32_t> keptVaultIds) const;
  void SetReceipt(Receipt receipt) const;
  // Whether the receipt is all there.
  bool IsEnableNext() const { return isEnableNext; }

  void StartInAnimation() override;
  void StartOutAnimation() override;

 private:
  void SetupInternal() override;
  void UpdateAnimation() override;
  void ChangeAnimationState(AnimState next);
  // `share` of the way from the savings before to those after.
  void UpdateSafetyBoxGauge(float share);
  void PlayAnimFallSafetyBox(int32_t vaultId);

  Ref<SceneObject> itemBaseRectTransform;  // the vaults drop below it
  Ref<FillableGraphic> imageSafetyBoxGaugeFill;
  Ref<Text> textSafetyBoxValueToObtain;
  Ref<Text> textVault;
  Ref<SceneObject> animMoney;
  Ref<RectTransform> anchorGauge;    // rides on the gauge's tip
  Ref<PlayableDirector> robberExit;  // the robber makes way for the first vault
  Ref<PlayableDirector> directorReceipt;
  Ref<Text> textDate;
  Ref<TextLocalization> titleThisGameGetGold;
  Ref<Text> textThisGameGetGold;
  Ref<Text> textRankedDollar;
  Ref<Text> textTodayGetGoldLimit;
  Ref<Text> textTotalGetGold;
  Ref<SceneObject> primeCheck;
  Ref<SceneObject> primeX2Icon;
  int32_t debugFallSafetyBoxCnt = 0;  // for work on the template: shows so many vaults, whatever was won

  AnimState animState = AnimState::Idle_BeforeShow;
  int64_t beforeSafetyBoxGaugeValue = 0;
  int64_t targetSafetyBoxGaugeValue = 0;
  int64_t upperBoundSafetyBoxGaugeValue = 0;  // the next full mark
  float gaugeFillDuration = 0;
  float animReceiptDuration = 0;
  int64_t dollarToObtainVault = 0;
  std::deque<int32_t> vaultIds;  // still to drop
  std::map<int32_t, Ref<SceneObject>> animFallSafetyBoxDictionary;
  bool isEnableNext = false;
};

}  // namespace Qel
