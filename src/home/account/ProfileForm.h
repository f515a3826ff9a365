#pragma once

#include <string>
#include <vector>

#include "engine/object/Asset.h"
#include "engine/scene/Component.h"
#include "engine/task/Task.h"

namespace Qel {

class InputField;
class Sprite;
class SpriteImage;
class Text;
class Toggle;

// A player's name and icon, to be filled in: for a new account, and for a change.
class ProfileForm final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Ends when all pictures are there. None is chosen if `chosen` is not among them.
  Task<> ShowIcons(std::vector<int32_t> ids, int32_t chosen);
  // What is wrong with the name, which has then lost its spaces and forbidden words. Empty if it may be used.
  std::string CheckName() const;

  Ref<InputField> iptName;
  Ref<Text> txtComplaint;
  int32_t chosenIconId = 0;

 private:
  void OnCreate() override;
  Ref<Toggle> AddIcon(int32_t id, AssetRef<Sprite> picture);

  Ref<Toggle> templateIcon;  // its parent is the grid
  Ref<SpriteImage> imgChosenIcon;
};

}  // namespace Qel
