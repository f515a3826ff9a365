#include "devtools/ToolPanel.h"

#include <fmt/format.h>

#include "engine/assets/BuiltinAssets.h"
#include "engine/ui/canvas/Canvas.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

ToolPanel ToolPanel::OnScreen(UI::Canvas canvas) {
  return ToolPanel(ToolPanel(UIManager::I()->GetCanvas(canvas)->object).Add("Screen", "Tools"));
}

Ref<SceneObject> ToolPanel::Add(std::string_view kind, std::string name) const {
  const auto widget =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>(fmt::format("DevTools/Kit/{}.prefab", kind)), object);
  widget->name = std::move(name);
  return widget;
}

Ref<Text> ToolPanel::AddLabel(std::string text) const {
  const Ref<Text> label = Add("Label", "Label")->Get<Text>();
  label->SetText(std::move(text));
  return label;
}

Ref<Button> ToolPanel::AddButton(std::string caption, Action onClick) const {
  const Ref<Button> button = Add("Button", caption)->Get<Button>();
  button->object->GetInChildren<Text>(Inactive::Include)->SetText(std::move(caption));
  button->onClick.Add(button.Get(), std::move(onClick));
  return button;
}

Ref<Toggle> ToolPanel::AddToggle(std::string caption, Action onChange) const {
  const Ref<Toggle> toggle = Add("Toggle", caption)->Get<Toggle>();
  toggle->object->GetInChildren<Text>(Inactive::Include)->SetText(std::move(caption));
  toggle->onValueChanged.Add(toggle.Get(), std::move(onChange));
  return toggle;
}

template <class Widget>
Ref<Widget> ToolPanel::AddLabelled(std::string_view kind, std::string caption, Action onChange) const {
  const ToolPanel row = Row();
  row.AddLabel(caption + ":");
  const Ref<Widget> widget = row.Add(kind, std::move(caption))->template Get<Widget>();
  if (onChange) widget->onValueChanged.Add(widget.Get(), std::move(onChange));
  return widget;
}

Ref<Slider> ToolPanel::AddSlider(std::string caption, float min, float max, Action onChange) const {
  const Ref<Slider> slider = AddLabelled<Slider>("Slider", std::move(caption), {});
  slider->SetRange(min, max);
  if (onChange) slider->onValueChanged.Add(slider.Get(), std::move(onChange));
  return slider;
}

Ref<Dropdown> ToolPanel::AddDropdown(std::string caption, std::vector<std::string> options, Action onChange) const {
  const Ref<Dropdown> dropdown = AddLabelled<Dropdown>("Dropdown", std::move(caption), std::move(onChange));
  dropdown->SetOptions(std::move(options));
  return dropdown;
}

Ref<InputField> ToolPanel::AddInputField(std::string caption) const {
  return AddLabelled<InputField>("InputField", std::move(caption), {});
}

}  // namespace Qel
