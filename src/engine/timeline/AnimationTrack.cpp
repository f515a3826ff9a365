/*
 * Poses an object from the clips of a timeline track and calls the events within them. AfterRead
 * completes each clip, NewPlayer makes a player for the bound object, and the player then gets
 * Evaluate for the pose at one time and Pass for the events between two times. Both convert
 * timeline seconds to clip seconds through ClipSeconds, and both expect the clips in order of
 * their start.
 */
#include "engine/animation/Animator.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {

// Plays clips on its object, in place of that object's animator. Clips that overlap cross-fade; before the first and
// after each, the nearest pose is held.
class AnimationTrack : public TimelineTrack {
 public:
  std::unique_ptr<TimelineClip> NewClip() const override;
  Own<TrackPlayer> NewPlayer(PlayableDirector& director, SceneObject& bound) const override;
};

namespace {

struct PlacedAnimation : TimelineClip {
  void Fields(FieldVisitor& f) override {
    TimelineClip::Fields(f);
    f("clip", clip);
    f("clipIn", clipIn);
    f("speed", speed);
  }

  void AfterRead() override {
    if (!clip) throw JsonError("it has no clip");
    // Written as a negation so that NaN is refused too.
    if (!(speed > 0) || !std::isfinite(speed + clipIn)) throw JsonError("the speed must be above 0");
    // A duration of 0 means the rest of the clip: a length of 4 with clipIn 1 and speed 2 lasts
    // 1.5 seconds.
    if (duration == 0) duration = (clip->length - clipIn) / speed;
  }

  // Keeps increasing across the loops of a looping clip.
  double ClipSeconds(double time) const { return clipIn + (std::clamp(time, start, End()) - start) * speed; }

  AssetRef<AnimationClip> clip;
  double clipIn = 0;  // the seconds of the clip that are left out at its start
  double speed = 1;
};

class AnimationPlayer : public TrackPlayer {
 public:
  AnimationPlayer(const AnimationTrack& track, SceneObject& bound) : track(track), bound(&bound) {
    if (const Ref<Animator> animator = bound.Get<Animator>()) animator->YieldPoseTo(this);
  }

  void Evaluate(double time) override {
    if (!bound) return;
    size_t newest = 0;
    while (newest + 1 < track.clips.size() && At(newest + 1).start <= time) ++newest;
    float fade = 1;
    // If the previous clip ends at 5 and this one starts at 4, then at 4.25 they weigh 0.75 and
    // 0.25. No more than these two are mixed.
    if (newest > 0 && time < At(newest - 1).End()) {
      const double start = At(newest).start;
      fade = static_cast<float>((time - start) / (At(newest - 1).End() - start));
      Add(At(newest - 1), time, 1 - fade);
    }
    Add(At(newest), time, fade);
    mixer.EndLayer();
    mixer.Apply();
  }

  void Pass(double from, double to) override {
    std::vector<ClipEvent> events;
    for (size_t i = 0; i < track.clips.size(); ++i) {
      const PlacedAnimation& placed = At(i);
      constexpr double Rounding = 1e-6;  // relative to a clip's length, which is a float
      // Past its end a clip's time stands still, so an event at the very end must be caught by the
      // step that arrives there. A looping clip needs no such margin.
      const bool leaves = from < placed.End() && to >= placed.End() && !placed.clip->loop;
      placed.clip->CollectEvents(placed.ClipSeconds(from), placed.ClipSeconds(to) + (leaves ? Rounding : 0), events);
    }
    for (const ClipEvent& event : events) {
      // Checked for each event, since an earlier one may have destroyed the object.
      if (bound) event.Call(*bound);
    }
  }

 private:
  // The cast rests on NewClip making nothing but PlacedAnimation.
  const PlacedAnimation& At(size_t index) const { return static_cast<const PlacedAnimation&>(*track.clips[index]); }

  void Add(const PlacedAnimation& placed, double time, float weight) {
    const AnimationClip& clip = *placed.clip;
    const double seconds = placed.ClipSeconds(time);
    // At 5 seconds a looping clip of length 2 is at 1. The test of the length avoids a remainder
    // by zero, which is NaN.
    const double inClip =
        clip.loop && clip.length > 0 ? std::fmod(seconds, clip.length) : std::min<double>(seconds, clip.length);
    if (weight > 0) mixer.Add(*bound, placed.clip, static_cast<float>(inClip), weight);
  }

  const AnimationTrack& track;
  const Ref<SceneObject> bound;
  PoseMixer mixer;
};

const RegisteredTrack<AnimationTrack> registered;

}  // namespace

std::unique_ptr<TimelineClip> AnimationTrack::NewClip() const { return std::make_unique<PlacedAnimation>(); }

Own<TrackPlayer> AnimationTrack::NewPlayer(PlayableDirector&, SceneObject& bound) const {
  // Evaluate needs at least one clip. Without a player, the object's animator also keeps its pose.
  if (clips.empty()) return {};
  return MakeOwn<AnimationPlayer>(*this, bound);
}

}  // namespace Qel
