/*
 * Moves timelines through time and lets their tracks act on scene objects. The frame pass calls
 * Advance, which splits a step at the timeline's end and leaves each part to RunTo. That sets the
 * time, evaluates the players, then calls events and last notifies markers. Players are made at
 * the first Evaluate after a Stop or Bind. Any of these calls may stop, rebind or move the
 * director again, so the code keeps its timeline alive meanwhile and counts jumps to notice it.
 */
#include "engine/timeline/PlayableDirector.h"

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/scene/ObjectPath.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int AfterAnimators = 1;

const Registered<PlayableDirector> registered;

void AdvanceByItsClock(PlayableDirector& director) {
  using UpdateMode = PlayableDirector::UpdateMode;
  if (director.updateMode == UpdateMode::GameTime) director.Advance(Time::Delta());
  if (director.updateMode == UpdateMode::UnscaledGameTime) director.Advance(Time::UnscaledDelta());
}

const FramePass pass(
    FrameStage::Animation, "Timelines", [] { ForEachEnabled<PlayableDirector>(&AdvanceByItsClock); }, AfterAnimators);

}  // namespace

void PlayableDirector::Fields(FieldVisitor& f) {
  f("timeline", timeline);
  f("playOnAwake", playOnAwake);
  f("wrapMode", wrapMode);
  f("updateMode", updateMode);
  f.Function("Play", &PlayableDirector::Play);
  f.Function("Pause", &PlayableDirector::Pause);
  f.Function("Stop", &PlayableDirector::Stop);
}

void PlayableDirector::OnEnable() {
  if (playOnAwake) Play();
}

void PlayableDirector::SetTimeline(AssetRef<Timeline> next) {
  // Must come first: players, bindings and spent markers all point into the old timeline.
  Stop();
  bindings.clear();
  timeline = std::move(next);
}

void PlayableDirector::Play() {
  // Resuming from a pause calls played() too; playing twice doesn't.
  if (timeline && std::exchange(state, State::Playing) != State::Playing) played();
}

void PlayableDirector::Pause() {
  if (IsPlaying()) state = State::Paused;
}

void PlayableDirector::Stop() {
  SetTime(0);
  markedUpTo = 0;
  spentMarkers.clear();
  hasPlayers = false;
  EndPlayers();
  // Ending the players may have stopped this director already. The exchange lets stopped() be
  // called only once.
  if (std::exchange(state, State::Stopped) != State::Stopped) stopped();
}

void PlayableDirector::SetTime(double seconds) {
  if (std::isfinite(seconds)) time = seconds;
  // Tells a RunTo that is under way that the time is no longer its own. markedUpTo stays, so that
  // retroactive markers in the skipped stretch can still be found.
  ++jumps;
}

bool PlayableDirector::Bind(std::string_view trackName, Ref<SceneObject> target) {
  if (!timeline) return false;
  const auto track = std::ranges::find(timeline->tracks, trackName, &TimelineTrack::name);
  if (track == timeline->tracks.end()) return false;
  Bind(**track, target);
  return true;
}

void PlayableDirector::Bind(const TimelineTrack& track, Ref<SceneObject> target) {
  bindings[&track] = target;
  // The players hold the old object, so the next Evaluate makes new ones.
  hasPlayers = false;
}

Ref<SceneObject> PlayableDirector::BindingOf(const TimelineTrack& track) const {
  // An explicit binding wins even if it is null, which leaves the track without a player and
  // without an error in the log.
  if (const auto found = bindings.find(&track); found != bindings.end()) return found->second;
  return track.target.empty() || !object ? nullptr : FindByPath(*object, track.target);
}

// Ending a player may stop another director, which may in turn stop this one.
void PlayableDirector::EndPlayers() { std::exchange(players, {}).clear(); }

void PlayableDirector::MakePlayers() {
  const AssetRef<Timeline> kept = timeline;
  EndPlayers();
  // Set after EndPlayers, which can lead to a Stop that clears it.
  hasPlayers = true;
  for (const auto& track : kept->tracks) {
    if (const Ref<SceneObject> bound = BindingOf(*track)) {
      if (Own<TrackPlayer> player = track->NewPlayer(*this, *bound)) players.push_back(std::move(player));
    } else if (!track->target.empty() && !bindings.contains(track.get())) {
      Log::Error("{}: there is no '{}' for a track of its timeline", Describe(), track->target);
    }
  }
}

// A player may stop this director, which ends all players; their memory stays until the end of the frame.
void PlayableDirector::ForEachPlayer(const std::function<void(TrackPlayer&)>& call) {
  const AssetRef<Timeline> kept = timeline;
  // The size is read anew each time, because a call may empty the list.
  for (size_t i = 0; i < players.size(); ++i) call(*players[i]);
}

void PlayableDirector::Evaluate() {
  if (!timeline || isEvaluating) return;  // timelines may play each other
  isEvaluating = true;
  const Finally evaluated([this] { isEvaluating = false; });
  if (!hasPlayers) MakePlayers();
  ForEachPlayer([this](TrackPlayer& player) { player.Evaluate(std::clamp(time, 0.0, Duration())); });
}

void PlayableDirector::Advance(double seconds) {
  if (!IsPlaying() || !std::isfinite(seconds)) return;
  const double duration = Duration();
  // SetTime accepts times outside the timeline.
  time = std::clamp(time, 0.0, duration);
  const double end = seconds < 0 ? 0 : duration;
  const double wanted = time + seconds;
  if (seconds < 0 ? wanted > end : wanted < end) {
    RunTo(wanted, /*isEnd=*/false);
    return;
  }
  const bool loops = wrapMode == WrapMode::Loop && duration > 0;
  // A director that already rests at the end doesn't pass that moment again with every step.
  // Without wrapping it counts even then, as Stop follows. If something jumped meanwhile, the rest
  // of the step is dropped.
  if (!RunTo(end, time != end || wrapMode == WrapMode::None)) return;
  if (loops) {
    // Continues from the opposite end. With a duration of 10, a step of 3 from 9 runs to 10, then
    // from 0 to 2; a step of -3 from 1 runs to 0, then from 10 to 8. Whole extra rounds are
    // skipped without events.
    markedUpTo = time = duration - end;
    RunTo(time + std::fmod(wanted - end, duration), /*isEnd=*/false);
  } else if (wrapMode == WrapMode::None) {
    Stop();
  }
}

// Returns false if the time was set or the director stopped during the calls.
bool PlayableDirector::RunTo(double to, bool isEnd) {
  const uint64_t jumpsBefore = jumps;
  const double from = std::exchange(time, to);
  const double jumpedFrom = std::exchange(markedUpTo, to);
  Evaluate();
  // Include the end time itself, because no later step will pass it.
  const double beyond = isEnd ? std::nextafter(to, to < from ? -1 : to + 1) : to;
  CallEvents(from, beyond);
  // After markers up to 2 and a jump to 5, the next forward step first notifies the retroactive
  // ones from 2 up to, but not including, 5.
  if (jumpedFrom < from && from <= to) {
    NotifyMarkersIf(
        [&](const TimelineMarker& marker) {
          return marker.retroactive && jumpedFrom <= marker.time && marker.time < from;
        },
        /*backwards=*/false);
  }
  NotifyMarkers(from, beyond);
  return jumps == jumpsBefore;
}

void PlayableDirector::CallEvents(double from, double to) {
  // Running backwards calls no events.
  if (from < to) ForEachPlayer([&](TrackPlayer& player) { player.Pass(from, to); });
}

void PlayableDirector::NotifyMarkersAndEvents(double from, double to) {
  if (std::exchange(isNotifying, true)) return;  // timelines may play each other
  const Finally notified([this] { isNotifying = false; });
  CallEvents(from, to);
  NotifyMarkers(from, to);
}

void PlayableDirector::NotifyMarkers(double from, double to) {
  const bool backwards = to < from;
  const auto isPassed = [&](const TimelineMarker& marker) {
    // The range includes its start but not its end, so a marker where two steps meet is notified
    // by the second step only.
    return backwards ? to < marker.time && marker.time <= from : from <= marker.time && marker.time < to;
  };
  NotifyMarkersIf(isPassed, backwards);
}

void PlayableDirector::NotifyMarkersIf(const std::function<bool(const TimelineMarker&)>& isDue, bool backwards) {
  const AssetRef<Timeline> kept = timeline;
  if (!kept) return;
  for (const auto& track : kept->tracks) {
    const size_t count = track->markers.size();
    for (size_t i = 0; i < count; ++i) {
      const TimelineMarker& marker = *track->markers[backwards ? count - 1 - i : i];
      if (!isDue(marker) || std::ranges::find(spentMarkers, &marker) != spentMarkers.end()) continue;
      // Noted before the call, so that a marker whose function moves the timeline isn't notified
      // again from within.
      if (marker.once) spentMarkers.push_back(&marker);
      try {
        if (const Ref<SceneObject> bound = BindingOf(*track)) marker.Notify(*this, *bound);
      } catch (...) {
        // A marker that fails doesn't keep the others from being notified.
        Log::Failure(Describe());
      }
    }
  }
}

}  // namespace Qel
