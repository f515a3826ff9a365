#include "engine/base/Log.h"
#include "engine/scene/BoundEvent.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {

// Keeps its object active during its clips, and inactive outside of them.
class ActivationTrack : public TimelineTrack {
 public:
  Own<TrackPlayer> NewPlayer(PlayableDirector& director, SceneObject& bound) const override;
};

// During each clip, shows the timeline of the director on its object at the time since the clip's start, and
// stops that director with its own.
class DirectorTrack : public TimelineTrack {
 public:
  Own<TrackPlayer> NewPlayer(PlayableDirector& director, SceneObject& bound) const override;
};

class MarkerTrack : public TimelineTrack {};

// Calls the function of this name (FieldVisitor::Function) on the track's object.
struct CallMarker : TimelineMarker {
  void Fields(FieldVisitor& f) override {
    TimelineMarker::Fields(f);
    f("function", function);
  }
  void Notify(PlayableDirector&, SceneObject& bound) const override { BoundCall{&bound, function}.Invoke(); }

  std::string function;
};

namespace {

class ActivationPlayer : public TrackPlayer {
 public:
  ActivationPlayer(const TimelineTrack& track, SceneObject& bound, double end)
      : track(track), bound(&bound), end(end) {}

  void Evaluate(double time) override {
    const auto covers = [&](const auto& clip) {
      return clip->start <= time && (time < clip->End() || clip->End() >= end);
    };
    if (bound) bound->SetActive(std::ranges::any_of(track.clips, covers));
  }

 private:
  const TimelineTrack& track;
  const Ref<SceneObject> bound;
  const double end;  // a clip that lasts to the timeline's end includes that moment
};

class DirectorPlayer : public TrackPlayer {
 public:
  DirectorPlayer(const TimelineTrack& track, Ref<PlayableDirector> inner) : track(track), inner(inner) {}

  void Evaluate(double time) override {
    if (!inner) return;
    const TimelineClip* newest = track.clips.front().get();
    for (const auto& clip : track.clips) {
      if (clip->start <= time) newest = clip.get();
    }
    inner->Pause();
    inner->SetTime(std::clamp(time - newest->start, 0.0, newest->duration));
    inner->Evaluate();
  }

  void Pass(double from, double to) override {
    for (const auto& clip : track.clips) {
      if (!inner || from >= clip->End() || to <= clip->start) continue;
      const double upTo = to < clip->End() ? to - clip->start : std::nextafter(clip->duration, clip->duration + 1);
      inner->NotifyMarkersAndEvents(std::max(from - clip->start, 0.0), upTo);
    }
  }

 private:
  // Stop the inner director, or its tracks would keep control of their animators.
  void OnDestroy() override {
    if (inner) inner->Stop();
  }

  const TimelineTrack& track;
  const Ref<PlayableDirector> inner;
};

const RegisteredTrack<ActivationTrack> activationTrack;
const RegisteredTrack<DirectorTrack> directorTrack;
const RegisteredTrack<MarkerTrack> markerTrack;
const RegisteredMarker<CallMarker> callMarker;

}  // namespace

Own<TrackPlayer> ActivationTrack::NewPlayer(PlayableDirector& director, SceneObject& bound) const {
  return MakeOwn<ActivationPlayer>(*this, bound, director.Duration());
}

Own<TrackPlayer> DirectorTrack::NewPlayer(PlayableDirector& director, SceneObject& bound) const {
  const Ref<PlayableDirector> inner = bound.Get<PlayableDirector>();
  if (!inner || inner == &director)
    Log::Error("{}: there is no other director on {}", director.Describe(), bound.Path());
  if (!inner || inner == &director || clips.empty()) return {};
  return MakeOwn<DirectorPlayer>(*this, inner);
}

}  // namespace Qel
