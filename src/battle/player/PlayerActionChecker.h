#pragma once

#include "core/StepOrder.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

class PlayerShared;
class StageGimmickBase;

// What the surroundings let a player do. It sits below the player and faces where the player wants to go. The stage's
// gimmicks raise its flags while the player is within them, and each flag drops by itself a moment later.
class PlayerActionChecker : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Volumes;

  // One thing that is possible here, for `holdTime` after it was last raised.
  class Chance {
   public:
    explicit Chance(float holdTime) : holdTime(holdTime) {}
    explicit operator bool() const { return timer > 0; }
    void Set(bool on) { timer = on ? holdTime : 0; }
    void Advance(float deltaTime) { timer -= deltaTime; }

   private:
    float holdTime;
    float timer = 0;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // The player's body is within a gimmick's trigger, or has left it.
  void OnGimmickStay(const StageGimmickBase& gimmick, const PlayerShared& player);
  void OnGimmickExit(const StageGimmickBase& gimmick) { ChanceOf(gimmick).Set(false); }

  bool IsGetOver() const { return getOverShort || getOverLong; }
  bool IsSliding() const { return slidingShort || slidingLong; }
  // Whether the way ahead is clear for a jump.
  bool IsJump() const;

  Chance getOverShort{0.5f};
  Chance getOverLong{0.1f};
  Chance slidingShort{0.5f};
  Chance slidingLong{0.1f};
  Chance climb{0.1f};
  Chance crouch{1};
  Vec3 wallNormal;  // out of the obstacle that the player faces; zero if unknown

 private:
  Chance& ChanceOf(const StageGimmickBase& gimmick);

  Bounds jumpSpace;  // ahead of the player
};

}  // namespace Qel
