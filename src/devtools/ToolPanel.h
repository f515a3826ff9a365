#pragma once

#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

// A row or a column of a developers' screen, to which code adds widgets of the kit in DevTools/Kit. Each widget's
// object is named by its caption, so that an input script can find it. It is a handle, and may be copied.
class ToolPanel {
 public:
  using Action = std::function<void()>;

  // A column at the top left of the screen. The caller destroys its object.
  static ToolPanel OnScreen(UI::Canvas canvas = UI::Canvas::Home);

  ToolPanel Row() const { return ToolPanel(Add("Row", "Row")); }
  ToolPanel Column(std::string name) const { return ToolPanel(Add("Column", std::move(name))); }
  Ref<Text> AddLabel(std::string text) const;
  Ref<RawImage> AddPicture() const { return Add("Picture", "Picture")->GetInChildren<RawImage>(); }
  Ref<Button> AddButton(std::string caption, Action onClick) const;
  // `onChange` is called for every change, including one made by code. A slider, a drop-down list or an input field
  // gets a row of its own with a label.
  Ref<Toggle> AddToggle(std::string caption, Action onChange) const;
  Ref<Slider> AddSlider(std::string caption, float min, float max, Action onChange) const;
  Ref<Dropdown> AddDropdown(std::string caption, std::vector<std::string> options, Action onChange = {}) const;
  Ref<InputField> AddInputField(std::string caption) const;

  Ref<SceneObject> object;

  ToolPanel() = default;
  explicit ToolPanel(Ref<SceneObject> object) : object(object) {}

 private:
  Ref<SceneObject> Add(std::string_view kind, std::string name) const;
  template <class Widget>
  Ref<Widget> AddLabelled(std::string_view kind, std::string caption, Action onChange) const;
};

}  // namespace Qel
