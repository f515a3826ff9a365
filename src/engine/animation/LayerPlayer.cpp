/*
 * Runs one layer's states: it advances their times, follows transitions and hands the weighted
 * clips to the mixer. The entries in `playing` go from the oldest to the newest, each fading in
 * over those before it, and transitions are judged from the newest. Advance records the time
 * before and after each step; events, root motion and exit times are all taken from that stretch,
 * so it has to run before FollowTransitions. Times are normalised, with 1 for one round of the
 * blended clips.
 */
#include "engine/animation/LayerPlayer.h"

namespace Qel {
namespace {

using Playing = LayerPlayer::Playing;

constexpr size_t MostStatesAtOnce = 4;
constexpr int MostTransitionsAtOnce = 16;

uint32_t entryCount = 0;  // shared by all animators, so that ids stay unique after a rebind

void Reblend(Playing& entry, const AnimatorContext& context) {
  entry.clips.clear();
  entry.state->motion.Collect(context.values, 1, entry.clips);
}

// The clips of a blend loop in sync, so they share one length.
float BlendedLength(const Playing& entry, const AnimatorContext& context) {
  // A clip of 1 s at weight 0.25 and one of 2 s at 0.75 make 1.75 s. Without clips it is 0.
  float length = 0;
  for (const auto& [slot, weight] : entry.clips) length += context.clips[slot]->length * weight;
  return length;
}

float SpeedOf(const Playing& entry, const AnimatorContext& context) {
  return entry.state->speed * (entry.state->speedIndex ? context.values[*entry.state->speedIndex] : 1);
}

const AnimationClip* HeaviestClip(const Playing& entry, const AnimatorContext& context) {
  const auto heaviest = std::ranges::max_element(entry.clips, {}, &WeightedSlot::weight);
  return heaviest == entry.clips.end() ? nullptr : context.clips[heaviest->slot].Get();
}

// At time 2.25, a looping clip of 2 s is at 0.5 s and one that doesn't loop stays at 2 s.
float SecondsIn(const AnimationClip& clip, double time) {
  return static_cast<float>(clip.loop ? time - std::floor(time) : std::clamp(time, 0.0, 1.0)) * clip.length;
}

Vec3 RootMotionBetween(const AnimationClip& clip, double from, double to) {
  const Keyframes& way = *clip.rootMotion;
  // Each wrap adds the way of a whole round. If a round carries the body evenly from 0 to 2, going
  // from 0.9 to 1.1 gives 0.2 - 1.8 + 2 = 0.4; without the last term the body would jump back.
  const auto rounds = static_cast<float>(clip.loop ? std::floor(to) - std::floor(from) : 0);
  return way.At(SecondsIn(clip, to)) - way.At(SecondsIn(clip, from)) + (way.At(clip.length) - way.At(0)) * rounds;
}

void AdvanceTime(Playing& entry, float seconds, const AnimatorContext& context) {
  const float length = BlendedLength(entry, context);
  const double step = static_cast<double>(seconds) * SpeedOf(entry, context) / length;
  entry.timeBefore = entry.time;
  // Fading counts plain seconds, whatever the state's speed or direction.
  entry.faded += std::abs(seconds);
  // Without a length the step is infinite or NaN and must not get into the time. Such a state
  // counts as played through once any time passes, so that an exit time of up to 1 can be reached.
  if (std::isfinite(step)) entry.time += step;
  if (length == 0 && seconds != 0) entry.time = std::max(entry.time, 1.0);
}

void CollectEvents(const Playing& entry, AnimatorContext& context) {
  // Only the heaviest clip of a blend fires, or a walk blended with a run would sound each
  // footstep twice.
  const AnimationClip* clip = HeaviestClip(entry, context);
  if (!clip) return;
  // A clip without length is treated as 1 s long, so that its jump from 0 to 1 still covers a
  // stretch of time.
  const double scale = clip->length > 0 ? clip->length : 1;
  clip->CollectEvents(entry.timeBefore * scale, entry.time * scale, context.passedEvents);
}

// Calls `visit(entry, weight)` for each, the newest first. The weights add up to 1.
template <class Visit>
void ForEachWeighted(std::span<const Playing> playing, Visit visit) {
  // Each state takes its fade's part of what the newer ones have left, and the oldest takes the
  // rest. With fades of 0.5 for the newest and 0.4 for the one before, three states get 0.5, 0.2
  // and 0.3.
  float left = 1;
  for (size_t i = playing.size(); i-- > 0;) {
    const float weight = i == 0 ? left : left * playing[i].Fade();
    if (weight > 0) visit(playing[i], weight);
    left -= weight;
  }
}

}  // namespace

// The player keeps pointers to the layer and its states, so these must outlive it and stay where
// they are.
LayerPlayer::LayerPlayer(const AnimatorController::Layer& layer, const AnimatorContext& context)
    : layer(&layer), weight(Clamp01(layer.weight)) {
  Enter(layer.states.front(), 0, 0, context);
}

void LayerPlayer::Enter(const State& state, double normalizedTime, float fadeSeconds, const AnimatorContext& context) {
  // Without a fade the old states go at once. With one, the oldest is dropped when the list is
  // full, and the next oldest inherits its weight.
  if (!(fadeSeconds > 0)) playing.clear();
  if (playing.size() == MostStatesAtOnce) playing.erase(playing.begin());
  // Both times start equal, so entering at an offset passes no events and no root motion.
  playing.push_back({&state, normalizedTime, normalizedTime, fadeSeconds, 0, true, ++entryCount});
  // The clips are needed before the next Advance: another transition may be judged by them in the
  // same step.
  Reblend(playing.back(), context);
}

void LayerPlayer::Advance(float seconds, AnimatorContext& context) {
  for (Playing& entry : playing) {
    Reblend(entry, context);
    AdvanceTime(entry, seconds, context);
  }
  // An interrupted state fires no more events, although it is still blended in for a moment.
  if (IsInTransition() && !Newest().interrupted) CollectEvents(Current(), context);
  CollectEvents(Newest(), context);

  ForEachWeighted(playing, [&](const Playing& entry, float stateWeight) {
    for (const WeightedSlot& share : entry.clips) {
      const AnimationClip& clip = *context.clips[share.slot];
      // A layer with a mask never moves the body.
      if (!clip.rootMotion || !layer->mask.empty()) continue;
      context.rootMotion +=
          RootMotionBetween(clip, entry.timeBefore, entry.time) * (share.weight * stateWeight * weight);
    }
  });

  // Whatever lies below a fully faded-in state is hidden. It is removed only now, so that an old
  // state's events in the last step of the fade still count. The newest state always stays.
  size_t oldestSeen = playing.size() - 1;
  while (oldestSeen > 0 && playing[oldestSeen].Fade() < 1) --oldestSeen;
  playing.erase(playing.begin(), playing.begin() + static_cast<ptrdiff_t>(oldestSeen));
}

// Transitions without a fade are followed in a chain within one step; a fade ends the chain. False
// means that the limit was reached, as in a circle of states whose conditions all hold.
bool LayerPlayer::FollowTransitions(AnimatorContext& context) {
  for (int followed = 0; followed < MostTransitionsAtOnce; ++followed) {
    if (!FollowOneTransition(context) || IsInTransition()) return true;
  }
  return false;
}

bool LayerPlayer::FollowOneTransition(AnimatorContext& context) {
  const State& state = *Newest().state;
  for (const Transition& transition : layer->anyState) {
    // A condition such as "bool_aiming" would otherwise restart its target in each step for as
    // long as it holds. A trigger is used up, so it may restart the state.
    const bool mayEnter = transition.hasTrigger || &layer->states[transition.target] != &state;
    if (!mayEnter || !IsDue(transition, context)) continue;
    Follow(transition, context);
    return true;
  }
  for (const Transition& transition : state.transitions) {
    if (!IsDue(transition, context)) continue;
    Follow(transition, context);
    // The state is left by its own way out, so Advance goes on firing its events during the fade.
    // After an any-state transition it doesn't.
    playing.back().interrupted = false;
    return true;
  }
  return false;
}

bool LayerPlayer::IsDue(const Transition& transition, const AnimatorContext& context) const {
  const auto holds = [&context](const AnimatorCondition& condition) { return condition.Holds(context.values); };
  if (!std::ranges::all_of(transition.conditions, holds)) return false;
  if (!transition.exitTime) return true;
  const Playing& entry = Newest();
  const float exitTime = *transition.exitTime;
  const AnimationClip* clip = HeaviestClip(entry, context);
  if (!clip || !clip->loop || exitTime >= 1) return entry.time >= exitTime;
  // True only in the step that passes the exit time. For 0.75, going from 1.7 to 1.8 compares
  // floor(1.05) with floor(0.95) and is due; from 1.8 to 1.9 both are 1, and the transition waits
  // for the next round.
  return std::floor(entry.time - exitTime) > std::floor(entry.timeBefore - exitTime);
}

void LayerPlayer::Follow(const Transition& transition, AnimatorContext& context) {
  for (const AnimatorCondition& condition : transition.conditions) {
    if (const std::optional<size_t> trigger = condition.Trigger()) {
      // Cleared at once, so that a further transition in the same chain can't use the trigger
      // again.
      context.values[*trigger] = 0;
      context.usedTriggers.push_back(*trigger);
    }
  }
  // This must be read before Enter replaces the newest state. With the old state at 3.4 and an
  // offset of 0.1, the new one starts at 0.5.
  const double phase = transition.keepPhase ? Newest().time - std::floor(Newest().time) : 0;
  Enter(layer->states[transition.target], phase + transition.offset, transition.duration, context);
}

void LayerPlayer::Mix(SceneObject& root, PoseMixer& mixer, const AnimatorContext& context) const {
  if (weight == 0) return;
  bool hasClips = false;
  ForEachWeighted(playing, [&](const Playing& entry, float stateWeight) {
    for (const WeightedSlot& share : entry.clips) {
      const AssetRef<AnimationClip>& clip = context.clips[share.slot];
      // These weights are shares within the layer; the layer's own weight is applied once, by
      // EndLayer.
      mixer.Add(root, clip, SecondsIn(*clip, entry.time), share.weight * stateWeight, &layer->mask);
      hasClips = true;
    }
  });
  if (hasClips) mixer.EndLayer(weight);
}

AnimatorStateInfo LayerPlayer::InfoOf(const Playing& entry, const AnimatorContext& context) {
  const AnimationClip* clip = HeaviestClip(entry, context);
  const float length = BlendedLength(entry, context);
  return {.fullPathHash = entry.state->fullPathHash,
          .shortNameHash = entry.state->shortNameHash,
          .tagHash = entry.state->tagHash,
          .normalizedTime = static_cast<float>(entry.time),
          .length = length > 0 ? length / std::abs(SpeedOf(entry, context)) : 0,
          .loop = clip && clip->loop,
          .entry = entry.entry};
}

}  // namespace Qel
