#pragma once

#include "proto/common.pb.h"
#include "ui/framework/dialogs/SimpleDialogResult.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class DialogItemListItem;
class Sprite;
class SpriteImage;
class Text;

// What a simple dialog shows. A part whose text is empty, or whose picture is 0, is hidden.
struct SimpleDialogContent {
  std::string message;
  std::string buttonOkText;
  std::string buttonCancelText;
  bool enableCloseButton = false;
  std::vector<::common::Reward> rewardList;
  int topImageId = 0;
  int bottomImageId = 0;
  bool isErrorMode = false;
  std::string content;  // a second, smaller text
};

// A message with up to three buttons. A template may leave out all but the message and the first two.
class SimpleDialog final : public BaseView {
 public:
  using Result = SimpleDialogResult;

  void Fields(FieldVisitor& f) override;
  // Throws std::out_of_range for a picture that it doesn't have.
  Task<> Fill(SimpleDialogContent content);

  Ref<Text> message;
  Ref<Button> btnOK;
  Ref<Button> btnCancel;
  Ref<Button> btnClose;

 private:
  void SetupButtons(const SimpleDialogContent& content) const;
  void ShowPicture(Ref<SpriteImage> image, int id) const;
  Task<> ShowRewards(std::vector<::common::Reward> rewards);

  float btnPadding = 100;  // beside the wider caption
  Ref<SpriteImage> imageTop;
  Ref<SpriteImage> imageBottom;
  std::vector<AssetRef<Sprite>> mascotSprites;
  Ref<DialogItemListItem> templateItem;  // its parent is the list
  std::vector<Ref<SceneObject>> errorParts;
  Ref<Text> textContent;  // its parent is the block
};

// DialogHelper opens it. It calls OnClosed.
class SimpleDialogPresenter final : public AwaitUnitPresenter<SimpleDialog, SimpleDialogContent, SimpleDialogResult> {
 public:
  void UpdateText(const std::string& message);
  void OnPressBackKey() override { CloseWith(SimpleDialogResult::Close); }

 private:
  void Setup() override;
  Task<> Prepare() override { return view->Fill(input); }
};

}  // namespace Qel
