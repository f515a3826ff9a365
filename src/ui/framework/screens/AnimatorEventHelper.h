#pragma once

#include "engine/scene/Component.h"

namespace Qel {

// Plays the states of the animator on its object as steps that can be awaited.
class AnimatorEventHelper final : public Component {
 public:
  // Lasts as long as the clip that is named like the state.
  Task<> PlayAsAsync(std::string stateName);
  // 0 if the animator has no such clip.
  float AnimationLength(std::string_view clipName) const;
};

}  // namespace Qel
