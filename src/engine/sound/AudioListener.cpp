/*
 * Lets each enabled listener overwrite the pose in turn, so the last one visited wins and the
 * default remains without any.
 */
#include "engine/sound/AudioListener.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<AudioListener> registered;

}  // namespace

ListenerPose AudioListener::Pose() {
  ListenerPose pose;
  ForEachEnabled<AudioListener>(
      [&pose](const AudioListener& listener) { pose = {listener.object->Position(), listener.object->Right()}; });
  return pose;
}

}  // namespace Qel
