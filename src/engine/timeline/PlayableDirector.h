#pragma once

#include <map>

#include "engine/object/Event.h"
#include "engine/timeline/Timeline.h"

namespace Qel {

// Plays a timeline on the objects that its tracks are bound to, after the animators. It stops when it is disabled,
// and with `playOnAwake` starts from the beginning whenever it is enabled.
class PlayableDirector : public Component {
 public:
  enum class State { Stopped, Paused, Playing };
  // What it does at the end: stay there and go on playing, start again, or stop.
  enum class WrapMode { Hold, Loop, None };
  // Manual: the frame leaves it alone. Its owner calls Advance, or SetTime, Evaluate and NotifyMarkers.
  enum class UpdateMode { GameTime = 1, UnscaledGameTime, Manual };

  void Fields(FieldVisitor& f) override;

  const AssetRef<Timeline>& GetTimeline() const { return timeline; }
  // Stops, and forgets the bindings that code has made.
  void SetTimeline(AssetRef<Timeline> next);
  double Duration() const { return timeline ? timeline->duration : 0; }

  // Plays from the current time.
  void Play();
  void Pause();
  // Goes back to time 0, and leaves the objects as they are.
  void Stop();
  State PlayState() const { return state; }
  bool IsPlaying() const { return state == State::Playing; }

  double GetTime() const { return time; }
  // Shows nothing before the next evaluation, and passes only retroactive markers.
  void SetTime(double seconds);
  // Applies all tracks at the present time, whatever its state.
  void Evaluate();
  // If it is playing: moves on, or back for negative seconds, evaluates, and calls the markers and events on the way.
  void Advance(double seconds);
  // Calls the markers from `from` up to, but without, `to`, in either direction.
  void NotifyMarkers(double from, double to);
  // The same with the events of its clips, which come forwards only: for a track that plays this director.
  void NotifyMarkersAndEvents(double from, double to);

  // Binds the first track of this name to an object, or to nothing. False if there is no such track.
  bool Bind(std::string_view trackName, Ref<SceneObject> target);
  void Bind(const TimelineTrack& track, Ref<SceneObject> target);
  Ref<SceneObject> BindingOf(const TimelineTrack& track) const;

  bool playOnAwake = true;
  WrapMode wrapMode = WrapMode::None;
  UpdateMode updateMode = UpdateMode::GameTime;
  Event<> played;
  Event<> stopped;

 private:
  void OnEnable() override;
  void OnDisable() override { Stop(); }
  void OnDestroy() override { EndPlayers(); }

  void MakePlayers();
  void EndPlayers();
  void ForEachPlayer(const std::function<void(TrackPlayer&)>& call);
  void CallEvents(double from, double to);
  // Moves to `to` without wrapping. False if something that it has called has moved or stopped it.
  bool RunTo(double to, bool isEnd);
  void NotifyMarkersIf(const std::function<bool(const TimelineMarker&)>& isDue, bool backwards);

  AssetRef<Timeline> timeline;
  std::map<const TimelineTrack*, Ref<SceneObject>> bindings;  // those that code has made
  std::vector<Own<TrackPlayer>> players;
  bool hasPlayers = false;
  bool isEvaluating = false;
  bool isNotifying = false;

  State state = State::Stopped;
  double time = 0;
  double markedUpTo = 0;  // where the last step ended: what lies between that and `time` was jumped over
  uint64_t jumps = 0;
  std::vector<const TimelineMarker*> spentMarkers;
};

}  // namespace Qel
