#pragma once

#include "engine/base/Random.h"
#include "engine/object/Asset.h"
#include "engine/scene/Component.h"

namespace Qel {

class Sprite;
class SpriteImage;
class Text;

// The mascot with a tip about the game, above the cover. UIManager owns it. Of overlapping calls the last one wins.
class UITipsWindow final : public Component {
 public:
  enum class ViewState { NONE, LOADING, OPEN, OPENED, REOPEN, CLOSE, CLOSED };

  void Fields(FieldVisitor& f) override;

  // Shows a random tip, loading the tips first if needed.
  void Open() { OpenAny().EndWith(this).Ignore(); }
  // A tip that is showing closes first. A face that it doesn't have is face 0.
  Task<> Open(std::string text, int faceId);
  Task<> Close();
  ViewState State() const { return state; }
  bool IsVisible() const { return state == ViewState::OPEN || state == ViewState::OPENED; }

 private:
  void OnCreate() override;
  Task<> OpenAny();
  // Enters `during`. False if another call has taken over meanwhile.
  Task<bool> Move(ViewState during, std::string animation, std::string sound);

  Ref<SceneObject> container;  // with the animator
  Ref<Text> message;
  Ref<SpriteImage> faceImage;
  std::vector<AssetRef<Sprite>> faceSprites;
  std::string animOpen = "Open";
  std::string animClose = "Close";
  std::string openSound;
  std::string closeSound;

  ViewState state = ViewState::NONE;
  int callCount = 0;
  Random random;  // separate from the shared one, so that tips can't affect a battle
};

}  // namespace Qel
