/*
 * Plays the savings part of the battle result as a small state machine. SetupSafetyBox loads the
 * drop effects and works out the gauge's start, end and running time, while SetKeptVaults and
 * SetReceipt fill in the texts. UpdateAnimation then leads from the entrance through the gauge and
 * the receipt to the wait for the user, and StartOutAnimation begins the exit. During the gauge
 * state, UpdateSafetyBoxGauge turns elapsed time into dollars and takes vaults from a queue at the
 * full marks. SetupSafetyBox has to be finished before the gauge state begins.
 */
#include "battle/result/screens/UIBattleResultGetItem.h"

#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/TextLocalization.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "proto/tables/VaultData.pb.h"

namespace Qel {
namespace {

const Registered<UIBattleResultGetItem> getItemClass;

// The debug run cycles through the vault ids from 1 up to this number.
constexpr int32_t VaultKinds = 5;

}  // namespace

void UIBattleResultGetItem::Fields(FieldVisitor& f) {
  UIBattleResultBase::Fields(f);
  f("itemBaseRectTransform", itemBaseRectTransform);
  f("imageSafetyBoxGaugeFill", imageSafetyBoxGaugeFill);
  f("textSafetyBoxValueToObtain", textSafetyBoxValueToObtain);
  f("textVault", textVault);
  f("animMoney", animMoney);
  f("anchorGauge", anchorGauge);
  f("robberExit", robberExit);
  f("directorReceipt", directorReceipt);
  f("textDate", textDate);
  f("titleThisGameGetGold", titleThisGameGetGold);
  f("textThisGameGetGold", textThisGameGetGold);
  f("textRankedDollar", textRankedDollar);
  f("textTodayGetGoldLimit", textTodayGetGoldLimit);
  f("textTotalGetGold", textTotalGetGold);
  f("primeCheck", primeCheck);
  f("primeX2Icon", primeX2Icon);
  f("debugFallSafetyBoxCnt", debugFallSafetyBoxCnt);
}

void UIBattleResultGetItem::SetupInternal() {
  // The receipt stays hidden until the gauge is full and the vault text until the first drop, so
  // both can be filled in early.
  directorReceipt->object->SetActive(false);
  textVault->object->SetActive(false);
  animReceiptDuration = float(directorReceipt->Duration());
  ChangeAnimationState(AnimState::Idle_BeforeShow);
}

Task<> UIBattleResultGetItem::SetupSafetyBox(int64_t valueBefore, int64_t valueAfter,
                                             std::vector<int32_t> wonVaultIds) {
  dollarToObtainVault = ParamAllCatalog::I()->GetDollarToObtainVault();
  // From savings of zero, this amount passes exactly as many full marks as there are ids. A count
  // of 7 gives the ids 1, 2, 3, 4, 5, 1, 2.
  if (debugFallSafetyBoxCnt > 0) {
    valueAfter = dollarToObtainVault * debugFallSafetyBoxCnt;
    wonVaultIds.clear();
    for (int32_t i = 0; i < debugFallSafetyBoxCnt; ++i) wonVaultIds.push_back(i % VaultKinds + 1);
  }
  for (const int32_t id : wonVaultIds) {
    // Vaults with the same id share one effect: the ids 2, 4, 2 load two templates.
    if (animFallSafetyBoxDictionary.contains(id)) continue;
    const std::string path = VaultDataExt::DropFxFilePath(VaultDataCatalog::I()->GetById(id));
    const AssetRef<Template> original = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
    if (!original) throw std::runtime_error("there is no template " + path);
    animFallSafetyBoxDictionary[id] = Instantiate(original, itemBaseRectTransform);
    animFallSafetyBoxDictionary[id]->SetActive(false);
  }
  // The queue is filled after the last load, so PlayAnimFallSafetyBox finds an effect for each id
  // waiting in it.
  vaultIds.assign(wonVaultIds.begin(), wonVaultIds.end());
  beforeSafetyBoxGaugeValue = std::max<int64_t>(0, valueBefore);
  // The gauge never runs backwards: 500 before and 300 after give a target of 500 and a running
  // time of 0.
  targetSafetyBoxGaugeValue = std::max(beforeSafetyBoxGaugeValue, valueAfter);
  if (dollarToObtainVault <= 0) co_return;
  // Integer division finds the first mark above the old savings. At 100 dollars a vault, 250 gives
  // 300, and so does 200, because a mark that was already reached must not drop a vault again.
  upperBoundSafetyBoxGaugeValue = (beforeSafetyBoxGaugeValue / dollarToObtainVault + 1) * dollarToObtainVault;
  // The speed is constant, so the time grows with the earnings: 250 dollars at 100 a vault take 5
  // seconds.
  gaugeFillDuration = float(targetSafetyBoxGaugeValue - beforeSafetyBoxGaugeValue) * GAUGE_FILL_DURATION_UNIT /
                      float(dollarToObtainVault);
  UpdateSafetyBoxGauge(0);
}

// The map groups equal vaults and sorts them by id, so the text does not follow the drop order: 3,
// 1, 3 gives the name of 1, then the name of 3 with "×2". An empty list selects the message about
// full slots. Either text is seen only once a vault drops.
void UIBattleResultGetItem::SetKeptVaults(std::span<const int32_t> keptVaultIds) const {
  if (keptVaultIds.empty()) {
    const auto slots = int32_t(ParamAllCatalog::I()->GetByKey("VAULT_01").param02());
    return textVault->SetText(TextOf(TextUICommon::VAULT_SLOT_IS_FULL_INFO, slots));
  }
  std::map<int32_t, int> counts;
  for (const int32_t id : keptVaultIds) ++counts[id];
  std::string vaults;
  for (const auto& [id, count] : counts) {
    if (!vaults.empty()) vaults += ", ";
    vaults += VaultDataExt::Name(VaultDataCatalog::I()->GetById(id));
    if (count > 1) vaults += fmt::format(" ×{}", count);
  }
  textVault->SetText(TextOf(TextUIBattle::RESULT_VAULT_WON, vaults));
}

void UIBattleResultGetItem::SetReceipt(Receipt receipt) const {
  // The debug figures replace those in the local copy and need SetupSafetyBox to have run. A
  // target of 300 with prime gives 1500 ranked dollars and a total of 1800.
  if (debugFallSafetyBoxCnt > 0) {
    constexpr int64_t PrimeFactor = 5;
    receipt.thisGameGold = targetSafetyBoxGaugeValue;
    receipt.rankedDollar = receipt.thisGameGold * (receipt.isPrime ? PrimeFactor : 1);
    receipt.totalGetGold = receipt.thisGameGold + receipt.rankedDollar;
  }
  const auto dollars = [](int64_t amount) { return "$ " + Money(amount); };
  textDate->SetText("DATE " + FormatDateTime(ServerDateTime::I()->Now(), DateFormat));
  if (receipt.isTutorial) titleThisGameGetGold->hashKey = {KeyHash("RESULT_TUTORIAL_REWARD")};
  textThisGameGetGold->SetText(dollars(receipt.thisGameGold));
  textRankedDollar->SetText(dollars(receipt.rankedDollar));
  textTodayGetGoldLimit->SetText(dollars(receipt.todayLimitGold));
  // A total of zero alone still prints as an amount; the words need both conditions.
  const bool isOut = receipt.totalGetGold == 0 && receipt.isOutOfTargetOrder;
  textTotalGetGold->SetText(isOut ? TextOf(TextUIBattle::RESULT_UNPLACED_GOLD) : dollars(receipt.totalGetGold));
  primeCheck->SetActive(receipt.isPrime);
  primeX2Icon->SetActive(receipt.isPrime);
}

void UIBattleResultGetItem::UpdateSafetyBoxGauge(float share) {
  if (dollarToObtainVault <= 0) return;
  // At a share of 1 std::lerp returns the target itself, so rounding cannot miss a final mark that
  // equals it.
  const auto savings = int64_t(std::lerp(double(beforeSafetyBoxGaugeValue), double(targetSafetyBoxGaugeValue), share));
  // A long frame may pass several full marks.
  for (; savings >= upperBoundSafetyBoxGaugeValue && !vaultIds.empty(); vaultIds.pop_front()) {
    // With marks 100 apart and three vaults waiting, a jump from 90 to 310 drops them at 100, 200
    // and 300. Once the queue is empty, the mark stays where it is.
    upperBoundSafetyBoxGaugeValue += dollarToObtainVault;
    PlayAnimFallSafetyBox(vaultIds.front());
  }
  // The remainder starts anew at each full mark. At 100 dollars a vault, 250 shows a half-full
  // gauge with 50 missing, and 300 an empty one with 100 missing.
  const int64_t saved = savings % dollarToObtainVault;
  const float fill = float(saved) / float(dollarToObtainVault);
  const std::string missing = Money(dollarToObtainVault - saved);
  textSafetyBoxValueToObtain->SetText(TextOf(TextUIBattle::RESULT_GOLD_TO_VAULT, missing));
  imageSafetyBoxGaugeFill->SetFillAmount(fill);
  anchorGauge->SetAnchors({{fill, 0.5f}, {fill, 0.5f}});
  anchorGauge->SetAnchoredPosition({});
}

void UIBattleResultGetItem::PlayAnimFallSafetyBox(int32_t vaultId) {
  robberExit->Play();
  // Hiding all effects first leaves one visible; if several vaults drop in one frame, the last one
  // wins.
  for (const auto& [id, effect] : animFallSafetyBoxDictionary) effect->SetActive(false);
  animFallSafetyBoxDictionary.at(vaultId)->SetActive(true);
  textVault->object->SetActive(true);
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_safe_gauge_max");
}

void UIBattleResultGetItem::StartInAnimation() {
  UIBattleResultBase::StartInAnimation();
  ChangeAnimationState(AnimState::UI_In);
}

void UIBattleResultGetItem::StartOutAnimation() {
  UIBattleResultBase::StartOutAnimation();
  ChangeAnimationState(AnimState::UI_Out);
}

// Resetting the timer here makes each limit in UpdateAnimation count from the entry into its
// state. The gauge sound and the money belong to the gauge state alone, so leaving it by any way,
// including an early exit, ends both.
void UIBattleResultGetItem::ChangeAnimationState(AnimState next) {
  animState = next;
  animTimeSec = 0;
  const bool isFilling = next == AnimState::SafetyBoxGauge;
  isFilling ? PlayGaugeSound("Sound/SE/Battle/se_battle_safe_gauge_up") : StopGaugeSound();
  animMoney->SetActive(isFilling);
}

void UIBattleResultGetItem::UpdateAnimation() {
  using State = AnimState;
  if (animState == State::UI_In && animTimeSec >= ANIM_IN_TIME_SEC) {
    EndInAnimation();
    ChangeAnimationState(State::SafetyBoxGauge);
  } else if (animState == State::SafetyBoxGauge) {
    // If the savings did not grow, the duration is 0 and counts as full at once, which also avoids
    // a division by zero. The share of 1 is drawn before the state changes, so the last vault can
    // still drop.
    const bool isFull = animTimeSec >= gaugeFillDuration;
    UpdateSafetyBoxGauge(isFull ? 1 : animTimeSec / gaugeFillDuration);
    if (!isFull) return;
    directorReceipt->object->SetActive(true);
    ChangeAnimationState(State::Receipt);
  } else if (animState == State::Receipt && animTimeSec >= animReceiptDuration) {
    isEnableNext = true;
    ChangeAnimationState(State::Idle_WaitUserNext);
  } else if (animState == State::UI_Out && animTimeSec >= ANIM_OUT_TIME_SEC) {
    ChangeAnimationState(State::Finish);
    EndOutAnimation();
  }
}

}  // namespace Qel
