/*
 * Shows one item at a time in a panel and keeps the caller waiting until it is dismissed. Show
 * ends the previous wait, makes a new dismissal source and starts Open in the background; a tap,
 * the back key, Close or the next Show then completes that source. Show and Close both raise
 * callCount, and work that resumes after a wait compares its own number with it to see whether it
 * is still the latest.
 */
#include "ui/framework/dialogs/GetItemDialog.h"

#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {

const Registered<GetItemDialog> registered;

void GetItemDialog::Fields(FieldVisitor& f) {
  f("panel", panel);
  f("messageText", messageText);
  f("itemImage", itemImage);
  f("itemNameText", itemNameText);
  f("itemNumText", itemNumText);
  f("closeButton", closeButton);
  f("cutIn", cutIn);
}

void GetItemDialog::OnCreate() {
  closeButton->onClick.Add(this, &GetItemDialog::Dismiss);
  panel->object->SetActive(false);
}

Task<> GetItemDialog::ShowGetDollarDialog(int64_t dollarObtain, std::string message) {
  return Show(UISpriteManager::LoadDollarIconSprite(/*isSmall=*/false),
              {TextOf(TextUICommon::ITEM_DOLLAR_NAME), FormatValue(dollarObtain, "#,0"), std::move(message)})
      .EndWith(this);
}

Task<> GetItemDialog::ShowGetCreditDialog(int64_t creditObtain, std::string message) {
  return Show(UISpriteManager::LoadCreditIconSprite(/*isSmall=*/false),
              {TextOf(TextUICommon::ITEM_GC_NAME), std::to_string(creditObtain), std::move(message)})
      .EndWith(this);
}

Task<> GetItemDialog::ShowGetTicketDialog(int32_t ticketId, int64_t ticketNumObtain, std::string message) {
  const std::string name = TicketExt::Name(TicketCatalog::I()->GetById(ticketId));
  co_await Show(UISpriteManager::LoadTicketIconSprite(ticketId, /*isSmall=*/false),
                {name, std::to_string(ticketNumObtain), std::move(message)})
      .EndWith(this);
}

Task<> GetItemDialog::Show(UISpriteManager::Loading icon, Captions captions) {
  panel->SetInteractable(false);
  // Finish the previous caller first. It resumes inside Set, and may close the panel or show its next item.
  while (dismissal && !dismissal->IsDone()) dismissal->Set();
  const int call = ++callCount;
  // Taken before Open starts, since Open may fail the source.
  const Task<> dismissed = dismissal.emplace(this).Answer();
  Open(call, icon, std::move(captions)).EndWith(this).Ignore();
  co_await dismissed;
}

Task<> GetItemDialog::Open(int call, UISpriteManager::Loading icon, Captions captions) {
  const Outcome<AssetRef<Sprite>> sprite = co_await Try(icon);
  // With call 5 still loading its icon, Close raises the count to 6, so call 5 leaves here and the
  // panel stays hidden. It must not touch dismissal either, which may belong to a newer call.
  if (call != callCount) co_return;
  if (!sprite) {
    // This is how a failed icon reaches the caller, who waits on the source and not on Open.
    dismissal->Fail(sprite.failure);
    co_return;
  }
  if (*sprite.value) itemImage->SetSprite(*sprite.value);
  itemNameText->SetText(captions.name);
  itemNumText->SetText(captions.amount);
  messageText->SetText(captions.message);
  cutIn->object->SetActive(!captions.message.empty());
  if (!captions.message.empty()) cutIn->PlayInit();

  panel->object->SetActive(true);
  UIManager::I()->RegisterBackKeyHandler(this);  // at once, so that the key doesn't close the screen beneath
  InterfaceSound::Play("Sound/SE/Common/se_gacha_gang_parts_omake");
  co_await Motions::Wait(Motions::PlayState(*panel->object, "UIGetItemDialog Open"));
  // Dismiss is blocked until now, so a tap or the back key during the opening has no effect.
  if (call == callCount) panel->SetInteractable(true);
}

void GetItemDialog::Dismiss() {
  // Also lets a double tap through only once, because the first one switches the panel off.
  if (!panel->IsInteractable()) return;
  panel->SetInteractable(false);
  if (dismissal) dismissal->Set();
}

Task<> GetItemDialog::Close() {
  const int call = ++callCount;
  panel->SetInteractable(false);
  // Must come before Set: the caller resumed there may show another item and register again, which
  // unregistering afterwards would undo.
  UIManager::I()->UnregisterBackKeyHandler(this);
  if (dismissal) dismissal->Set();
  // A newer Show or Close owns the panel now, so the closing animation must not start over it.
  if (call != callCount) co_return;
  co_await Motions::Wait(Motions::PlayState(*panel->object, "UIGetItemDialog Close"));
  if (call == callCount && panel) panel->object->SetActive(false);
}

}  // namespace Qel
