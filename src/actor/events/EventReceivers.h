#pragma once

#include <span>

#include "actor/events/TimelineEvent.h"

// Who hears what a TimelineEventDetector fires. An attack event lies in the detector's asset; an effect or a sound
// lives only for the call.
namespace Qel {

class AiBattleHeroAnimationEventReceiver {
 public:
  virtual void SendSkill(const HeroAttackEvent& event) = 0;
  virtual void SendSpecialSkill(int index, float atkRate, int attr) = 0;
  virtual void SendCancelable(int cancelAttr) = 0;
  virtual void SendColor(const Color& color, float duration, bool isReset) = 0;
  // Null for a trigger whose record is of another class.
  virtual void SendTrg(const HeroTrgEvent* /*event*/) {}
  // `baseName` is empty unless the bone was found.
  virtual Ref<SceneObject> SendEffect(Ref<SceneObject> base, std::string_view baseName, const HeroPosEvent& event) = 0;
  virtual void SendSkillEffect(Ref<SceneObject> /*base*/, const HeroPosEvent& /*event*/) {}
  virtual void SendSE(Ref<SceneObject> bone, const HeroSoundEvent& event) = 0;
  virtual void SendVoice(Ref<SceneObject> bone, const HeroSoundEvent& event) = 0;
  virtual void SendBoneScale(std::string_view boneName, const Vec3& scale) = 0;
  // Twice for a cross-fade: when it begins, and when it has ended.
  virtual void SendAnimatorStateChanged(int32_t prevStateHash, int32_t nextStateHash, int layer) = 0;

 protected:
  ~AiBattleHeroAnimationEventReceiver() = default;
};

class AiBattleHeroFacialEventReceiver {
 public:
  virtual void SendFacial(int facialId, int faceIndex) = 0;
  virtual void ResetFacial(int faceIndex) = 0;
  virtual void SendFacialDefault(int facialId, int faceIndex) = 0;
  virtual void SendFacialDefaultOnce(int facialId, int faceIndex) = 0;

 protected:
  ~AiBattleHeroFacialEventReceiver() = default;
};

class AiBattleHeroCustomEventReceiver {
 public:
  virtual void SendCustom(std::string_view command, std::span<const std::string> strs, std::span<const int> nums,
                          std::span<const float> values) = 0;

 protected:
  ~AiBattleHeroCustomEventReceiver() = default;
};

}  // namespace Qel
