/*
 * Plays the opening of one vault and then shows the card named in the answer that came with
 * `input`. Prepare sets the name and creates the model whose timeline is kept in `opening`; when
 * the view opens, PlayOpening waits for that timeline to end and calls ShowContent. Skipping takes
 * no path of its own: it moves the timeline to its end, so that the same wait finishes. Both the
 * close button and the back key go through Leave, which shows the dollars before it closes.
 */
#include "home/vault/VaultUnlockResult.h"

#include "assets/ResourceManager.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/timeline/PlayableDirector.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/gacha/DrawnCard.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/home.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/widgets/DoubleTap.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {
namespace {

const Registered<VaultUnlockResultView, VaultUnlockResultPresenter> registered;

}  // namespace

void VaultUnlockResultView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("nameText", nameText);
  f("vaultBase", vaultBase);
  f("skipButton", skipButton);
  f("content", content);
  f("card", card);
  f("effectText", effectText);
  f("closeButton", closeButton);
  f("getItemDialog", getItemDialog);
}

// Prepare, ShowContent and ShowDollars look up rows and texts without waiting for a load, so a
// catalog or text type that they come to use belongs in this set.
LoadSet VaultUnlockResultPresenter::RequiredMasterData() const {
  return {VaultDataCatalog::I(),         BulletDataCatalog::I(),       BulletLimitBreakCatalog::I(),
          BulletSkillCatalog::I(),       Texts(TextType::TextVault),   Texts(TextType::TextBullet),
          Texts(TextType::TextUIBullet), Texts(TextType::TextUIVault), Texts(TextType::TextUIVaultResult)};
}

void VaultUnlockResultPresenter::Setup() {
  view->skipButton->onClick.Add(this, &VaultUnlockResultPresenter::SkipOpening);
  view->closeButton->onClick.Add(this, [this] { Leave().EndWith(this).Ignore(); });
  view->OnViewOpen.Add(this, [this] { PlayOpening().EndWith(this).Ignore(); });
}

Task<> VaultUnlockResultPresenter::Prepare() {
  const ::VaultData::Item& vault = VaultDataCatalog::I()->GetById(input.vaultId);
  view->nameText->SetText(VaultDataExt::Name(vault));
  // Hidden until ShowContent. OnPressBackKey reads the same state to tell whether the opening is
  // still to be skipped.
  view->content->SetActive(false);
  const AssetRef<Template> model =
      co_await ResourceManager::I()->GetOrLoadAsset<Template>(VaultDataExt::UnlockModelPath(vault), "prefab");
  // Without a model `opening` stays null, and PlayOpening then goes straight to the card.
  if (model) opening = Instantiate(model, view->vaultBase)->Get<PlayableDirector>();
}

// The time is checked anew each frame, so a jump made by SkipOpening ends the wait at the next
// check.
Task<> VaultUnlockResultPresenter::PlayOpening() {
  InterfaceSound::Play("Sound/SE/Common/se_vault_unlock");
  while (opening && opening->GetTime() < opening->Duration()) co_await NextFrame();
  ShowContent();
  co_await SitOutDoubleTap(view);  // the player may have pressed the back key twice to skip the opening
}

void VaultUnlockResultPresenter::SkipOpening() const {
  // Advancing by the full length reaches the end from any point: at 1 s of a 4 s timeline it asks
  // for 4 s where 3 s would do. The card itself is left to PlayOpening.
  if (opening) opening->Advance(opening->Duration());
}

// A vault holds one kind of card.
void VaultUnlockResultPresenter::ShowContent() const {
  // The button covers the screen and would otherwise take the presses meant for closeButton.
  view->skipButton->object->SetActive(false);
  view->content->SetActive(true);
  const ::Home::OpenVault_Res& won = *input.content;
  // Null both when the answer lists no effect and when the catalog has no row for the id.
  const auto* bullet =
      won.bulleteffect().empty() ? nullptr : BulletDataCatalog::I()->FindById(won.bulleteffect(0).bulletid());
  view->card->object->SetActive(bullet);
  if (!bullet || won.bulletoverwrite().empty()) return;  // of a later version
  const int held = won.bulletoverwrite(0).count();
  // Empty when there is no next step to show; the card then gets the LIMITBREAK_MAX text in place
  // of the two numbers.
  const auto progress = BulletLimitBreakCatalog::I()->ProgressToNextStep(bullet->rarity(), held);
  view->card->Show(*bullet, {.copies = won.bulleteffect(0).count(),
                             .heldCopies = held,
                             .isFirst = won.bulleteffect(0).first(),
                             .duration = TextOf(TextUIVault::VAULT_RESULT_WINDOW_DURATION_TIME, bullet->durationtime()),
                             .charge = TextOf(TextUIVault::VAULT_RESULT_WINDOW_CHARGE_TIME, bullet->chargetime()),
                             .nextLimitBreak = progress ? TextOf(TextUIVault::VAULT_RESULT_WINDOW_REQUIRED_BULLET_NUM,
                                                                 progress->copies, progress->required)
                                                        : TextOf(TextUIBullet::BULLET_BOOST_WINDOW_LIMITBREAK_MAX)});
  view->effectText->SetText(BulletDataExt::Description(*bullet));
}

void VaultUnlockResultPresenter::OnPressBackKey() {
  // The first press ends the opening. Once the content shows, a press leaves, but only while the
  // view takes input.
  if (!view->content->IsActive()) return SkipOpening();
  if (view->Interactable()) Leave().EndWith(this).Ignore();
}

// What the player gets in place of cards that can't be kept.
Task<> VaultUnlockResultPresenter::ShowDollars() const {
  // Summed over all effects, so that entries of 100 and 50 golden dollars give one dialog of 150.
  int64_t goldenDollars = 0;
  int64_t limitDollars = 0;
  for (const auto& effect : input.content->bulleteffect()) {
    goldenDollars += effect.goldendollar();
    limitDollars += effect.limitdollar();
  }
  // Each dialog is awaited, so the two kinds show one after the other. A sum of 0 shows none.
  if (goldenDollars > 0)
    co_await view->getItemDialog->ShowGetDollarDialog(goldenDollars,
                                                      TextOf(TextUIVault::VAULT_UNLOCK_OBTAIN_GOLDEN_BULLET_DOLLAR));
  if (limitDollars > 0)
    co_await view->getItemDialog->ShowGetDollarDialog(limitDollars,
                                                      TextOf(TextUIVault::VAULT_UNLOCK_OBTAIN_BULLET_LIMIT_BONUS));
}

Task<> VaultUnlockResultPresenter::Leave() {
  // The exchange sets the flag and tests its old value in one step. A second press while a dialog
  // is open ends here; otherwise the dollars would be shown twice.
  if (std::exchange(isLeaving, true)) co_return;
  co_await ShowDollars();
  CloseWith();
}

}  // namespace Qel
