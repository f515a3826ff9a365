/*
 * Fills a dialog from its content and answers with the button that closed it. Fill sets the
 * buttons' captions and widths first, then the texts, pictures and error parts, and last the
 * reward rows, the one step that waits. Setup ties each button to its result, and the closing of
 * the view to the handler. Views that a template may leave out are tested before use; message,
 * btnOK and btnCancel are not, so they have to be there.
 */
#include "ui/framework/dialogs/SimpleDialog.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/LayoutElement.h"
#include "online/masterdata/ParamException.h"
#include "ui/framework/dialogs/DialogItemListItem.h"
#include "ui/framework/widgets/Captions.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {
namespace {

// Between its borders, a button's picture shows its middle a whole number of times. 0 if the borders hold the content.
float WholeWidth(const Button& button, float content) {
  const Ref<SpriteImage> image = button.object->Get<SpriteImage>();
  if (!image || !image->GetSprite()) return content;
  const Insets& border = image->GetSprite()->Border();
  const float borders = border.left + border.right;
  const float middle = image->GetSprite()->Size().x - borders;
  // With borders of 40 and a middle of 60, a content of 250 leaves 210 to cover: 3.5 middles,
  // rounded up to 4, so the width is 40 + 240 = 280. The test of the middle also keeps a picture
  // that is all border from dividing by zero.
  return content > borders && middle > 0 ? borders + middle * std::ceil((content - borders) / middle) : 0;
}

}  // namespace

const Registered<SimpleDialog, SimpleDialogPresenter> registered;

void SimpleDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("message", message);
  f("btnOK", btnOK);
  f("btnCancel", btnCancel);
  f("btnClose", btnClose);
  f("btnPadding", btnPadding);
  f("imageTop", imageTop);
  f("imageBottom", imageBottom);
  f("mascotSprites", mascotSprites);
  f("templateItem", templateItem);
  f("errorParts", errorParts);
  f("textContent", textContent);
}

Task<> SimpleDialog::Fill(SimpleDialogContent content) {
  SetupButtons(content);
  message->SetText(content.message);
  ShowPicture(imageTop, content.topImageId);
  ShowPicture(imageBottom, content.bottomImageId);
  if (textContent) {
    textContent->SetText(content.content);
    textContent->object->Parent()->SetActive(!content.content.empty());
  }
  for (const Ref<SceneObject>& part : errorParts) part->SetActive(content.isErrorMode);
  if (templateItem) co_await ShowRewards(std::move(content.rewardList));
}

void SimpleDialog::SetupButtons(const SimpleDialogContent& content) const {
  const std::pair<Ref<Button>, std::string> buttons[] = {{btnOK, content.buttonOkText},
                                                         {btnCancel, content.buttonCancelText}};
  float widest = 0;
  for (const auto& [button, caption] : buttons) {
    CaptionOf(*button).SetText(caption);
    button->object->SetActive(!caption.empty());
    widest = std::max(widest, CaptionOf(*button).PreferredWidth());
  }
  // Both buttons get the width that the longer caption needs, worked out from btnOK's picture
  // alone. A result of 0 gives way to each element's own minimum below.
  const float width = WholeWidth(*btnOK, widest + btnPadding);
  for (const auto& [button, caption] : buttons) {
    LayoutElement& element = *button->object->GetOrAdd<LayoutElement>();
    element.SetPreferred({std::max(width, element.Min().x), element.Preferred().y});
  }
  if (btnClose) btnClose->object->SetActive(content.enableCloseButton);
}

void SimpleDialog::ShowPicture(Ref<SpriteImage> image, int id) const {
  if (!image) return;
  // The id is the index as it stands, so 2 picks the third sprite, and the first is never picked
  // here because 0 means no picture.
  if (id != 0) image->SetSprite(mascotSprites.at(id));
  image->object->SetActive(id != 0);
}

Task<> SimpleDialog::ShowRewards(std::vector<::common::Reward> rewards) {
  const Ref<SceneObject> list = templateItem->object->Parent();
  templateItem->object->SetActive(false);
  for (SceneObject& row : list->Children()) {
    if (templateItem->object != &row) Destroy(Ref(&row));
  }
  list->SetActive(!rewards.empty());
  for (const ::common::Reward& reward : rewards) {
    const Ref<SceneObject> row = Instantiate(*templateItem->object, list);
    try {
      // A ParamException skips this row's SetActive(true), and the loop goes on with the next
      // reward; an exception of another type leaves Fill.
      co_await row->Get<DialogItemListItem>()->Setup(reward);
      row->SetActive(true);
    } catch (const ParamException& error) {
      Log::Warning("a reward is not listed: {}", error.what());
    }
  }
}

void SimpleDialogPresenter::Setup() {
  view->OnViewOpen.Add(this, [this] {
    // A question may come unasked, under a finger that is pressing something else.
    if (!input.buttonCancelText.empty()) SitOutDoubleTap(view).EndWith(this).Ignore();
  });
  view->OnViewClosed.Add(this, [this] { handler.OnClosed(); });
  view->btnOK->onClick.Add(this, [this] { CloseWith(SimpleDialogResult::OK); });
  view->btnCancel->onClick.Add(this, [this] { CloseWith(SimpleDialogResult::Cancel); });
  if (view->btnClose) view->btnClose->onClick.Add(this, [this] { CloseWith(SimpleDialogResult::Close); });
}

// Changes the message alone: the buttons keep the captions and widths that Fill gave them.
void SimpleDialogPresenter::UpdateText(const std::string& message) { view->message->SetText(message); }

}  // namespace Qel
