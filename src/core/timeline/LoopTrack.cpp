/*
 * Sends the timeline back to a clip's start when it passes the clip's end, until a trigger on the
 * director's object lets it through. Each player holds the director and its WaitTimeline, and Pass
 * compares every step with the ends of the track's clips. LoopExit works from the other side: a
 * click sets the trigger, or moves the time out of the clip.
 */
#include "core/timeline/LoopTrack.h"

#include "core/timeline/PlayableDirectorExt.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"

namespace Qel {
namespace {

const RegisteredTrack<LoopTrack> registeredTrack;
const Registered<WaitTimeline, LoopExit> registered;

// Watches for the ends of a loop track's clips during one play.
class LoopBehaviour : public TrackPlayer {
 public:
  LoopBehaviour(const LoopTrack& track, PlayableDirector& director)
      : track(track), director(&director), waitTimeline(director.object->Get<WaitTimeline>()) {}

  void Evaluate(double) override {}

  void Pass(double from, double to) override {
    for (const auto& clip : track.clips) {
      // The step excludes `from` and includes `to`, so a step that starts exactly on an end does
      // not pass it again. Empty clips are left out because fmod by 0 gives NaN.
      const bool passesEnd = clip->duration > 0 && from < clip->End() && clip->End() <= to;
      // The trigger is read and cleared only when an end is really passed, so one click lets one
      // end through.
      if (!passesEnd || !waitTimeline || std::exchange(waitTimeline->trigger, false)) continue;
      // Keeps the overshoot: a clip from 2 to 5 that is passed at 5.3 goes on at 2.3.
      director->SetTime(clip->start + std::fmod(to - clip->End(), clip->duration));
      return director->Evaluate();
    }
  }

 private:
  const LoopTrack& track;
  const Ref<PlayableDirector> director;
  const Ref<WaitTimeline> waitTimeline;
};

}  // namespace

Own<TrackPlayer> LoopTrack::NewPlayer(PlayableDirector& director, SceneObject&) const {
  return MakeOwn<LoopBehaviour>(*this, director);
}

void LoopExit::Fields(FieldVisitor& f) {
  f("playableDirector", playableDirector);
  f("skip", skip);
}

void LoopExit::OnStart() {
  if (const Ref<Button> button = object->Get<Button>()) button->onClick.Add(this, &LoopExit::OnClicked);
}

void LoopExit::OnClicked() {
  const Ref<WaitTimeline> wait = playableDirector ? playableDirector->object->Get<WaitTimeline>() : nullptr;
  if (!wait) return;
  const TimelineClip* left = skip ? PlayableDirectorExt::CurrentClipFirstOrNull<LoopTrack>(*playableDirector) : nullptr;
  // A skip from within a clip needs no trigger, because the next step starts on the end and does
  // not pass it. Clearing it keeps an earlier click from opening a later loop.
  wait->trigger = !left;
  if (!left) return;
  playableDirector->SetTime(left->End());
  playableDirector->Evaluate();
}

}  // namespace Qel
