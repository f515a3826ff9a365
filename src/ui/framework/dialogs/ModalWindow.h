#pragma once

#include "engine/scene/Component.h"
#include "engine/timeline/Timeline.h"

namespace Qel {

// The base of a pop-up that is a part of a screen's template, and no screen of its own. While it is open it is the
// modal layer. Its object is inactive until then, and has the Animator, or the PlayableDirectorController, that moves
// it.
class ModalWindow : public Component {
 public:
  enum class AnimationComponentType { PlayableDirector, Animator, None };

  void Fields(FieldVisitor& f) override;
  // Calling either twice in a row does nothing. Open waits for an animator's state, but not for a timeline.
  virtual Task<> Open();
  virtual Task<> Close();
  bool IsWindowOpen() const { return isWindowOpen; }

 private:
  // Returns the seconds to wait.
  float PlayOpening() const;
  float PlayClosing() const;

  AnimationComponentType animationType = AnimationComponentType::Animator;
  std::string openAnimation = "Open";
  std::string closeAnimation = "Close";
  AssetRef<Timeline> openTimeline;
  AssetRef<Timeline> closeTimeline;
  bool useInverseAsClose = false;  // the opening timeline, backwards

  bool isWindowOpen = false;
};

}  // namespace Qel
