#include "battle/result/screens/UIBattleResultGetItem.h"

#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "proto/tables/VaultData.pb.h"

namespace Qel {
namespace {

const Registered<UIBattleResultGetItem> getItemClass;

constexpr double SecondsPerVault = 2;

}  // namespace

void UIBattleResultGetItem::Fields(FieldVisitor& f) {
  UIBattleResultBase::Fields(f);
  f("itemBase", itemBase);
  f("imageSafetyBoxGaugeFill", imageSafetyBoxGaugeFill);
  f("textSafetyBoxValueToObtain", textSafetyBoxValueToObtain);
  f("animMoney", animMoney);
  f("anchorGauge", anchorGauge);
  f("robberExit", robberExit);
  f("directorReceipt", directorReceipt);
  f("textDate", textDate);
  f("textThisGameGetGold", textThisGameGetGold);
  f("textRankedDollar", textRankedDollar);
  f("textTodayGetGoldLimit", textTodayGetGoldLimit);
  f("textTotalGetGold", textTotalGetGold);
  f("primeCheck", primeCheck);
  f("primeX2Icon", primeX2Icon);
}

Task<> UIBattleResultGetItem::SetupSafetyBox(int64_t valueBefore, int64_t valueAfter,
                                             std::vector<int32_t> wonVaultIds) {
  for (const int32_t id : wonVaultIds) {
    if (dropEffects.contains(id)) continue;
    const std::string path = VaultDataExt::DropFxFilePath(VaultDataCatalog::I()->GetById(id));
    const AssetRef<Template> original = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
    if (!original) throw std::runtime_error("there is no template " + path);
    dropEffects[id] = Instantiate(original, itemBase);
    dropEffects[id]->SetActive(false);
  }
  vaultIds.assign(wonVaultIds.begin(), wonVaultIds.end());
  dollarToObtainVault = ParamAllCatalog::I()->GetDollarToObtainVault();
  savingsBefore = std::max<int64_t>(0, valueBefore);
  savingsAfter = dollarToObtainVault > 0 ? std::max(savingsBefore, valueAfter) : savingsBefore;
  ShowSavings(savingsBefore);
}

void UIBattleResultGetItem::SetReceipt(const Receipt& receipt) const {
  const auto dollars = [](int64_t amount) { return "$ " + Money(amount); };
  textDate->SetText("DATE " + FormatDateTime(ServerDateTime::I()->Now(), "yyyy/MM/dd"));
  textThisGameGetGold->SetText(dollars(receipt.thisGameGold));
  textRankedDollar->SetText(dollars(receipt.rankedDollar));
  textTodayGetGoldLimit->SetText(dollars(receipt.todayLimitGold));
  const bool isOut = receipt.totalGetGold == 0 && receipt.isOutOfTargetOrder;
  textTotalGetGold->SetText(isOut ? TextOf(TextType::TextUIBattle, KeyHash("RESULT_UNPLACED_GOLD"))
                                  : dollars(receipt.totalGetGold));
  primeCheck->SetActive(receipt.isPrime);
  primeX2Icon->SetActive(receipt.isPrime);
}

void UIBattleResultGetItem::ShowSavings(int64_t savings) const {
  if (dollarToObtainVault <= 0) return;
  const int64_t saved = savings % dollarToObtainVault;
  const float fill = float(saved) / float(dollarToObtainVault);
  const std::string missing = Money(dollarToObtainVault - saved);
  textSafetyBoxValueToObtain->SetText(
      FormatText(TextType::TextUIBattle, KeyHash("RESULT_GOLD_TO_VAULT"), std::array{FormatArgument(missing)}));
  imageSafetyBoxGaugeFill->SetFillAmount(fill);
  anchorGauge->SetAnchors({{fill, 0.5f}, {fill, 0.5f}});
  anchorGauge->SetAnchoredPosition({});
}

void UIBattleResultGetItem::DropNextVault() {
  robberExit->Play();
  for (const auto& [id, effect] : dropEffects) effect->SetActive(false);
  dropEffects.at(vaultIds.front())->SetActive(true);
  vaultIds.pop_front();
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_safe_gauge_max");
}

Task<> UIBattleResultGetItem::PlayContent() {
  animMoney->SetActive(true);
  PlayGaugeSound("Sound/SE/Battle/se_battle_safe_gauge_up");
  double seconds = 0;
  for (int64_t shown = savingsBefore; shown < savingsAfter;) {
    co_await NextFrame();
    seconds += Time::Delta();
    const int64_t next =
        std::min(savingsAfter, savingsBefore + int64_t(seconds / SecondsPerVault * double(dollarToObtainVault)));
    for (int64_t marks = next / dollarToObtainVault - shown / dollarToObtainVault; marks > 0 && !vaultIds.empty();
         --marks) {
      DropNextVault();
    }
    shown = next;
    ShowSavings(shown);
  }
  StopGaugeSound();
  animMoney->SetActive(false);

  directorReceipt->object->SetActive(true);
  if (directorReceipt->Duration() > 0) co_await NextTime(float(directorReceipt->Duration()));
  isEnableNext = true;
}

}  // namespace Qel
