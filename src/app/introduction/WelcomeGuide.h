#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Graphic;
class Sprite;
class SpriteImage;
class Text;

// A few pages of picture and text. Its template lists them.
class WelcomeGuideView final : public BaseView {
 public:
  using Pictures = std::map<std::string, AssetRef<Sprite>>;

  void Fields(FieldVisitor& f) override;
  std::vector<std::string> GetImageResourceUrls() const;
  // Shows the first page. A page whose picture is missing is shown without it.
  void Setup(Pictures loaded);
  // Returns true if there was no next page.
  Task<bool> ChangeToNextPage();

  Ref<Button> NextButton;

 private:
  struct ContentPage {
    void Fields(FieldVisitor& f);

    std::string ImageUrl;
    std::string TitleTextId;
    std::string BodyTextId;
  };

  void SetCurrentPage(size_t page);

  std::vector<ContentPage> ContentList;
  Ref<SpriteImage> WelcomeImage;
  Ref<Graphic> PageIndicatorTemplateImage;
  Color PageOnColor;
  Color PageOffColor;
  Ref<Text> TitleText;
  Ref<Text> ContentText;
  Ref<SceneObject> WindowAnimator;

  size_t currentPage = 0;
  std::vector<Ref<Graphic>> pageIndicatorList;
  Pictures spriteDict;
};

// What a new player reads once, after the registration. It answers after the last page; there is no way back.
class WelcomeGuidePresenter final : public AwaitUnitPresenter<WelcomeGuideView, Unit, bool> {
 public:
  void OnPressBackKey() override;

 private:
  void Setup() override;
  LoadSet RequiredMasterData() const override;
  Task<> Prepare() override;
  Task<> Next();
};

}  // namespace Qel
