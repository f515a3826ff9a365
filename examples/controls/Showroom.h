#pragma once

#include "engine/scene/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/VirtualList.h"
#include "examples/controls/GesturePad.h"

namespace Qel {

// Listens to the controls of Controls.scene, and tells in its header and in the log what they say.
class Showroom : public Component {
 public:
  void Fields(FieldVisitor& f) override;

 private:
  void OnStart() override;
  void Tell(const std::string& news);
  void FollowOrientation();
  void ShowVolume(float value);
  void OpenDialog();
  void FillRow(RowHolder& row);

  Ref<RectTransform> cards;
  Ref<VirtualList> ranking;
  Ref<Text> status;
  Ref<Button> go;
  Ref<Button> ask;
  Ref<Slider> volume;
  Ref<FillableGraphic> fan;
  Ref<Text> percent;
  Ref<InputField> gangName;
  Ref<GesturePad> pad;
  Ref<Dropdown> town;
  AssetRef<Template> dialog;
};

}  // namespace Qel
