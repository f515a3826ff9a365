#pragma once

#include <string_view>

#include "battle/kits/common/StateMachine.h"
#include "battle/objects/Bullet.h"
#include "engine/frame/Time.h"

namespace Qel {

class AimTarget;

// What ReplicaBullet does for every enumeration.
class ReplicaBulletBase : public Bullet {
 protected:
  // Each record, before its state is taken over. By default the object jumps to the record's pose.
  virtual void ReadRecord(const Packet::BulletSync& record);
  // Once, after OnStateChanged has seen the first ending state. By default it plays the first out phase of the
  // InOutEffects below the object.
  virtual void PlayEnding();
  // The object is destroyed when this turns false. By default: while one of those effects plays out.
  virtual bool IsEndingPlaying() const;

  // Whom a record names. For the local player's id it is the local player, and not its twin.
  Ref<AimTarget> TargetOf(const Packet::BulletSync& record) const;

  // A sound that follows the object, and loops until the ending or StopLoop.
  void PlayLoop(std::string_view path);
  void StopLoop();

  // Without a record for this long, the object has left the view or its ending was lost.
  static constexpr float LongestSilence = 1;
};

// A client's copy of a ServerBullet with the same enumeration. It follows the states of the records, plays its ending
// when they turn negative or stop coming, and then destroys itself. It joins by a BulletKind.
template <class StateEnum>
class ReplicaBullet : public ReplicaBulletBase, public StateMachine<StateEnum> {
 public:
  void OnEvent(const Packet::BulletSync& record) final {
    silence = 0;
    // Records that resume after a silence must not keep an ended replica alive: they belong to its successor.
    if (record.state < 0) hasServerEnded = true;
    if (IsEnding()) return;
    ReadRecord(record);
    this->SetState(static_cast<StateEnum>(record.state));
  }

  void FrameStep() final {
    time += Time::Delta();
    this->stateTime += Time::Delta();
    // One long frame is no silence.
    silence += std::min(Time::Delta(), LongestSilence / 10);
    if (silence > LongestSilence) hasServerEnded = true;
    if (hasServerEnded || IsAbandoned()) End();
    if (!IsEnding()) return Update(Time::Delta());

    if (!std::exchange(isEndingBegun, true)) {
      StopLoop();
      PlayEnding();
    }
    // While live records come, the client would make a new replica.
    isDestroyed = hasServerEnded && !IsEndingPlaying();
  }

  bool IsEnding() const { return static_cast<int32_t>(this->GetState()) < 0; }
  // Enters the state -1, unless it is ending already. Later records change nothing.
  void End() {
    if (!IsEnding()) this->SetState(static_cast<StateEnum>(-1));
  }

 protected:
  // Each frame until it ends. The owner exists.
  virtual void Update(float /*deltaTime*/) {}

  float time = 0;  // since the first record

 private:
  float silence = 0;
  bool hasServerEnded = false;
  bool isEndingBegun = false;
};

// The template of a replica that shows nothing itself.
inline constexpr const char* PlainBulletClient = "Bullet/BulletObjectClient";

}  // namespace Qel
