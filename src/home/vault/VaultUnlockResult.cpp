#include "home/vault/VaultUnlockResult.h"

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/home.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "ui/framework/dialogs/DialogItemListItem.h"

namespace Qel {
namespace {

const Registered<VaultUnlockResultView, VaultUnlockResultPresenter> registered;

// What the player gets in place of cards that can't be kept.
std::string DescribeBonus(const ::Home::OpenVault_Res& content) {
  int64_t goldenDollars = 0;
  int64_t limitDollars = 0;
  for (const auto& effect : content.bulleteffect()) {
    goldenDollars += effect.goldendollar();
    limitDollars += effect.limitdollar();
  }
  std::string text;
  const auto add = [&text](TextUIVault reason, int64_t dollars) {
    if (dollars > 0) text += TextOf(reason) + " " + TextOf(TextUIVault::VAULT_UNLOCK_DOLLAR_FORMAT, dollars) + "\n";
  };
  add(TextUIVault::VAULT_UNLOCK_OBTAIN_GOLDEN_BULLET_DOLLAR, goldenDollars);
  add(TextUIVault::VAULT_UNLOCK_OBTAIN_BULLET_LIMIT_BONUS, limitDollars);
  return text;
}

}  // namespace

void VaultUnlockResultView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("picture", picture.image);
  f("nameText", nameText);
  f("templateItem", templateItem);
  f("bonusText", bonusText);
  f("closeButton", closeButton);
}

LoadSet VaultUnlockResultPresenter::RequiredMasterData() const {
  return {VaultDataCatalog::I(), Texts(TextType::TextVault), Texts(TextType::TextUIVault),
          Texts(TextType::TextUIVaultResult)};
}

void VaultUnlockResultPresenter::Setup() {
  view->closeButton->onClick.Add(this, &VaultUnlockResultPresenter::OnPressBackKey);
}

Task<> VaultUnlockResultPresenter::Prepare() {
  const ::VaultData::Item& vault = VaultDataCatalog::I()->GetById(input.vaultId);
  view->picture.Load(VaultDataExt::ImageFilePath(vault));
  view->nameText->SetText(VaultDataExt::Name(vault));
  const std::string bonus = DescribeBonus(*input.content);
  view->bonusText->SetText(bonus);
  view->bonusText->object->SetActive(!bonus.empty());

  const Ref<SceneObject> pattern = view->templateItem->object;
  pattern->SetActive(false);
  for (const auto& effect : input.content->bulleteffect()) {
    ::common::Reward card;
    card.mutable_bullet()->set_id(effect.bulletid());
    card.mutable_bullet()->set_count(effect.count());
    const Ref<SceneObject> row = Instantiate(*pattern, pattern->Parent());
    row->FindChild("New")->SetActive(effect.first());
    co_await row->Get<DialogItemListItem>()->Setup(card);
    row->SetActive(true);
  }
}

}  // namespace Qel
