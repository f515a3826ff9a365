#pragma once

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class WebPage;

// A page to show. The address wins.
struct SimpleWebContent {
  std::string url;
  std::string html;
};

// A frame around a web page; the game's phone has one of its own.
class SimpleWebView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  void SetSmartphoneMode(bool isSmartphoneMode) const;

  Ref<WebPage> page;
  Ref<SceneObject> imgBackground;
  Ref<SceneObject> imgBackgroundSmartphone;
  Ref<Button> btnClose;
  Ref<Button> btnCloseSmartphone;
};

class SimpleWebPresenter final : public AwaitUnitPresenter<SimpleWebView, SimpleWebContent> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  void Setup() override;
  Task<> Prepare() override;
};

// Web pages inside the game. Each call ends when the player has closed the page.
namespace WebViewHelper {

Task<> ShowSimpleWebView(SimpleWebContent content, UIOwner owner = {});
// An empty address opens nothing.
Task<> ShowSimpleWebView(std::string url, UIOwner owner = {});

}  // namespace WebViewHelper
}  // namespace Qel
