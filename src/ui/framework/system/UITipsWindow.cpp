/*
 * Shows a tip in a window that opens and closes by animation. Each load and each animation takes a
 * new number from callCount, and after waiting it goes on only if its number is still the latest.
 * That is how overlapping calls settle without cancelling one another's tasks.
 */
#include "ui/framework/system/UITipsWindow.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/Tips.pb.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {
namespace {

const Registered<UITipsWindow> registered;

constexpr int AlwaysShown = 1;  // a tip's condition

}  // namespace

void UITipsWindow::Fields(FieldVisitor& f) {
  f("container", container);
  f("message", message);
  f("faceImage", faceImage);
  f("faceSprites", faceSprites);
  f("animOpen", animOpen);
  f("animClose", animClose);
  f("openSound", openSound);
  f("closeSound", closeSound);
}

void UITipsWindow::OnCreate() {
  random = Random(Time::Utc().time_since_epoch().count());
  container->SetActive(false);
}

Task<> UITipsWindow::OpenAny() {
  if (!TipsCatalog::I()->IsLoaded() || !ParamTextCatalog::I()->IsLoaded(TextType::TextTips)) {
    // Loading takes a number as Move does, so a Close or another Open in the meantime keeps this
    // tip from appearing.
    const int call = ++callCount;
    state = ViewState::LOADING;
    co_await TipsCatalog::I()->Load(/*useCache=*/true);
    if (call == callCount) co_await ParamTextCatalog::I()->Load(TextType::TextTips, /*useCache=*/true);
    if (call != callCount) co_return;
  }
  std::vector<const ::Tips::Item*> tips;
  for (const ::Tips::Item* tip : TipsCatalog::I()->List()) {
    if (tip->condition() == AlwaysShown) tips.push_back(tip);
  }
  if (tips.empty()) co_return;
  const ::Tips::Item& tip = *tips[random.Range(0, static_cast<int>(tips.size()))];
  co_await Open(TextOf(TextType::TextTips, tip.message()), tip.face());
}

Task<> UITipsWindow::Open(std::string text, int faceId) {
  // The old tip closes before the text changes, so the new words don't appear in a window that is
  // still on its way out.
  if (state == ViewState::OPENED) {
    const bool goesOn = co_await Move(ViewState::REOPEN, animClose, closeSound);
    if (!goesOn) co_return;
  }
  message->SetText(text);
  container->SetActive(true);
  // A negative id becomes a huge size_t and fails the test as well: with three sprites, 2 stays 2,
  // while 3 and -1 become 0.
  const size_t face = static_cast<size_t>(faceId) < faceSprites.size() ? faceId : 0;
  if (faceImage && !faceSprites.empty()) faceImage->SetSprite(faceSprites[face]);
  Canvas::ForceUpdate();
  const bool hasOpened = co_await Move(ViewState::OPEN, animOpen, openSound);
  if (hasOpened) state = ViewState::OPENED;
}

Task<> UITipsWindow::Close() {
  // A second Close returns at once here and doesn't wait for the first to finish.
  if (state == ViewState::NONE || state == ViewState::CLOSE || state == ViewState::CLOSED) co_return;
  // In REOPEN the closing animation has already started, so it isn't started again and its sound
  // isn't repeated.
  const bool isShown = container->IsActiveSelf() && state != ViewState::REOPEN;
  const bool hasClosed = co_await Move(ViewState::CLOSE, isShown ? animClose : "", isShown ? closeSound : "");
  if (!hasClosed) co_return;
  container->SetActive(false);
  state = ViewState::CLOSED;
}

Task<bool> UITipsWindow::Move(ViewState during, std::string animation, std::string sound) {
  const int call = ++callCount;
  state = during;
  InterfaceSound::Play(sound);
  co_await Motions::Wait(Motions::PlayState(*container, animation));
  // If call 4 is waiting when a Close takes number 5, call 4 gets false and must leave the state
  // and the container to call 5.
  co_return IsAlive() && call == callCount;
}

}  // namespace Qel
