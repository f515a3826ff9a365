/*
 * Fires a character's motion events when its clips pass their times. Each frame, UpdateLayer finds
 * the stretch of normalised time that a layer's current state has covered, and FollowTransition
 * does the same for the state being entered. FireWindow picks the events within a stretch, and
 * Fire chooses the receiver's call by the event's type and class. LayerMemory carries times, clip
 * and state over, so that a window starts where the last one ended. RegisterBones must have run
 * before anything fires. The weapon controller is the same detector with an animator that commands
 * start and stop.
 */
#include "actor/events/TimelineEventDetector.h"

#include "actor/Actor.h"
#include "actor/ActorHelpers.h"
#include "actor/events/EventPlacement.h"
#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

const Registered<TimelineEventDetector, TimelineEventWeaponController> registered;

constexpr std::string_view HeadBoneName = "Character1_Head";
constexpr std::string_view VariationMark = "{variation}";
// However long a frame is, an event of a loop fires no more often in it.
constexpr int MostPassesInOneFrame = 2;

// The numbers in TimelineEvent::type.
namespace EventType {
enum : int {
  Sound = 1,
  Effect = 2,
  Voice = 6,
  SkillEffect = 8,
  BoneScale = 9,
  SpecialSkill = 19,
  WeaponAnimator = 22,
  Cancelable = 26,
  ColorFlash = 27,
  Custom = 31,
};
}  // namespace EventType

// Several numbers stand for each of these three kinds, and all of them act alike.
bool IsSkill(int type) { return type == 3 || type == 7 || type == 24 || type == 25; }
bool IsFacial(int type) { return type == 5 || type == 10; }
bool IsTrigger(int type) { return (type >= 12 && type <= 18) || type == 20 || type == 21; }

// How often a window of normalised time passes `at`.
int CountPasses(float at, std::optional<float> from, float to, bool repeats) {
  // The start is left out and the end counts, so an event at 0.5 fires in the window from 0.2 to
  // 0.5 and not again in the one after it. Without a start, everything up to the end counts,
  // including an event at 0.
  if (!repeats) return (!from || *from < at) && at <= to;
  // Each floor tells how many passes of `at` lie behind that moment. For an event at 0.25 and a
  // window from 0.9 to 1.3, floor(1.05) - floor(0.65) is 1. Without a start, -1 stands for no pass
  // yet, so a window that ends at 0.3 gives 0 + 1. A window that runs backwards gives 0.
  const float passes = std::floor(to - at) - (from ? std::floor(*from - at) : -1);
  return static_cast<int>(std::clamp<float>(passes, 0, MostPassesInOneFrame));
}

}  // namespace

void TimelineEventDetector::Fields(FieldVisitor& f) { f("timelineEventAsset", timelineEventAsset); }

void TimelineEventDetector::OnCreate() { animator = object->Get<Animator>(); }

void TimelineEventDetector::OnStart() {
  // An actor that is not ready yet registers the bones when it is.
  const Ref<Actor> actor = object->GetInParents<Actor>();
  if (!actor || actor->isPartsCombined) RegisterBones(/*forceRegister=*/false);
}

void TimelineEventDetector::RegisterBones(bool forceRegister) {
  isBoneReady = true;
  // Bones that are known already are kept, so a caller whose model has changed must force it.
  if (!bones.IsEmpty() && !forceRegister) return;
  bones.Clear();
  bones.RegisterTree(*object);
}

Ref<SceneObject> TimelineEventDetector::FindTransform(std::string_view name) const {
  if (name.empty()) return nullptr;
  // The viewer's bones come before a bone of the same name in the model.
  const Ref<SceneObject> viewerBone = FindViewerBone(name);
  return viewerBone ? viewerBone : bones.Find(name);
}

Ref<SceneObject> TimelineEventDetector::FindTransformOrDefaultHead(std::string_view name) const {
  const Ref<SceneObject> bone = FindTransform(name);
  return bone ? bone : bones.Find(HeadBoneName);
}

std::string TimelineEventDetector::GetCurrentClipName() const {
  return animator ? AnimatorExtension::GetMostWeightedClipName(*animator) : std::string();
}

float TimelineEventDetector::CurrentAnimationTime() const {
  return animator ? std::max(AnimatorExtension::SecondsInState(*animator), 0.0f) : 0;
}

void TimelineEventDetector::AfterAnimationStep() {
  if (!isBoneReady || !animator || !animator->IsEnabled() || !timelineEventAsset) return;
  // A receiver may switch the object off, so the memory is reset here and not when that happens.
  if (std::exchange(wasDisabled, false)) layers.clear();
  // Layers that remain keep their memory, and new ones start empty.
  layers.resize(animator->LayerCount());
  // Asked before each layer, because an event of one layer may switch this object off.
  for (size_t layer = 0; layer < layers.size() && IsActiveAndEnabled(); ++layer) UpdateLayer(layer, Time::Delta());
}

void TimelineEventDetector::UpdateLayer(size_t layer, float deltaTime) {
  LayerMemory& memory = layers[layer];
  const AnimatorStateInfo current = animator->CurrentState(layer);
  animator->CurrentClips(layer, clipsBuffer);
  // Taken out of the buffer now, since FollowTransition fills it again with the next state's
  // clips.
  const Ref<const AnimationClip> clip = AnimatorExtension::GetMostWeightedClip(clipsBuffer);

  // The entry is compared, not the name, so a state that is played anew counts as a change. This
  // comes before the memory is updated, because ChangeState still needs the old state's info and
  // clip.
  if (current.entry != memory.current.entry) ChangeState(layer, current, deltaTime);
  // The time is empty after a fresh entry, and the window then takes in the very start.
  const Window window{std::exchange(memory.current.time, current.normalizedTime), current.normalizedTime};
  memory.info = current;
  memory.clip = clip;
  if (clip) FireWindow(current, *clip, window, layer);
  FollowTransition(layer, current);
}

void TimelineEventDetector::ChangeState(size_t layer, const AnimatorStateInfo& current, float deltaTime) {
  LayerMemory& memory = layers[layer];
  const Progress left = memory.current;
  memory.current = {current.shortNameHash, current.entry};
  if (current.entry == memory.next.entry) {
    // A cross-fade has ended. Its state has already fired events up to this time; if they had got
    // to 0.3 and it is now at 0.35, only what lies between is left.
    memory.current.time = memory.next.time;
  } else if (current.shortNameHash == left.stateHash && current.normalizedTime >= left.time) {
    memory.current.time = left.time;  // the same state was played from a later time, as after a rebind
  }
  // A restart of the same state fires no remainder and is not reported as a change.
  if (current.shortNameHash == left.stateHash) return;

  // The old state has still run for a part of this frame.
  if (!memory.wasInterrupted && memory.clip && left.time && memory.info.length > 0) {
    // A state of 2 seconds that was at 0.9 gets to 0.95 in a frame of 0.1 seconds, so events
    // between the two still fire. The cap keeps it from beginning another pass. These events go
    // out before the change is reported.
    const float end = std::min(1.0f, *left.time + deltaTime / memory.info.length);
    FireWindow(memory.info, *memory.clip, {left.time, end}, layer);
  }
  // After a cross-fade the receiver hears of the same change again, since FollowTransition has
  // reported it when the fade began.
  if (eventReceiver)
    eventReceiver->SendAnimatorStateChanged(left.stateHash, current.shortNameHash, static_cast<int>(layer));
}

void TimelineEventDetector::FollowTransition(size_t layer, const AnimatorStateInfo& current) {
  LayerMemory& memory = layers[layer];
  // Kept for the next frame: a state cut off by such a transition does not get its remainder fired
  // in ChangeState.
  memory.wasInterrupted = animator->Transition(layer).anyState;
  if (!animator->IsInTransition(layer)) {
    memory.next = {};
    return;
  }
  const AnimatorStateInfo next = animator->NextState(layer);
  // Also true when another transition replaces one that is still under way.
  const bool hasBegun = next.entry != memory.next.entry;
  if (hasBegun) {
    memory.next = {next.shortNameHash, next.entry};
    // A gait that is entered in mid-stride doesn't make up for the steps before.
    if (next.loop && next.normalizedTime > 0) memory.next.time = next.normalizedTime;
    if (eventReceiver) {
      eventReceiver->SendAnimatorStateChanged(current.shortNameHash, next.shortNameHash, static_cast<int>(layer));
    }
  }
  // The time moves on even if nothing is fired below, because ChangeState takes it over when the
  // fade ends.
  const Window window{std::exchange(memory.next.time, next.normalizedTime), next.normalizedTime};
  animator->NextClips(layer, clipsBuffer);
  const AnimationClip* clip = AnimatorExtension::GetMostWeightedClip(clipsBuffer);
  // Two states that play one loop would fire each of its events twice.
  if (clip && !(clip->loop && memory.clip == clip)) FireWindow(next, *clip, window, layer);
}

void TimelineEventDetector::FireWindow(const AnimatorStateInfo& state, const AnimationClip& clip, const Window& window,
                                       size_t layer) {
  const std::vector<const TimelineEvent*>* events = timelineEventAsset->EventsOf(clip.name);
  if (!events) return;
  const float frames = clip.length * clip.frameRate;
  for (const TimelineEvent* event : *events) {
    if (event->layer >= 0 && static_cast<size_t>(event->layer) != layer) continue;
    // Normalised time goes on past 1 in a loop, so an event that does not repeat is passed only in
    // the first round.
    const bool repeats = state.loop && !event->IsEventFlag(EventFlag::Once);
    // Event times are in frames: in a clip of 2 seconds at 30 frames per second, frame 15 is at 15
    // / 60 = 0.25. In a clip without length all events sit at its start.
    const float at = frames > 0 ? event->time / frames : 0;
    for (int passes = CountPasses(at, window.from, window.to, repeats); passes > 0; --passes) {
      // Caught for each event, so that one with missing parameters does not keep the others of
      // this frame from firing.
      try {
        Fire(*event, state, layer);
      } catch (const std::exception& error) {
        Log::Error("{}: an event of type {} in '{}' has failed: {}", Describe(), event->type, event->anim,
                   error.what());
      }
    }
  }
}

void TimelineEventDetector::Fire(const TimelineEvent& event, const AnimatorStateInfo& state, size_t layer) {
  const int type = event.type;
  // Commands and facial events come before the test for eventReceiver, because they can go to
  // other receivers.
  if (const auto* command = dynamic_cast<const HeroParamEvent*>(&event); command && !IsTrigger(type)) {
    return FireCommand(*command);
  }
  if (const auto* facial = dynamic_cast<const HeroFacialEvent*>(&event); facial && IsFacial(type)) {
    return FireFacial(*facial);
  }
  if (!eventReceiver) return;

  if (type == EventType::Sound || type == EventType::Voice) {
    const auto* sound = dynamic_cast<const HeroSoundEvent*>(&event);
    if (!sound) return;
    // The asset is shared and must not change, so what fired the sound is written into a copy. The
    // next sound overwrites it; a receiver that needs it for longer must copy it.
    soundCopy = *sound;
    soundCopy.stateShortNameHash = state.shortNameHash;
    soundCopy.playedLayer = static_cast<int>(layer);
    const Ref<SceneObject> bone = FindTransformOrDefaultHead(sound->base_bone);
    type == EventType::Sound ? eventReceiver->SendSE(bone, soundCopy) : eventReceiver->SendVoice(bone, soundCopy);
  } else if (type == EventType::Effect || type == EventType::SkillEffect) {
    if (const auto* effect = dynamic_cast<const HeroPosEvent*>(&event)) FireEffect(*effect);
  } else if (IsTrigger(type)) {
    // An event of another class arrives as null.
    eventReceiver->SendTrg(dynamic_cast<const HeroTrgEvent*>(&event));
  } else if (const auto* attack = dynamic_cast<const HeroAttackEvent*>(&event)) {
    if (type == EventType::SpecialSkill)
      eventReceiver->SendSpecialSkill(attack->skill_index, attack->atk_rate, attack->atk_attr);
    if (IsSkill(type)) eventReceiver->SendSkill(*attack);
  } else if (const auto* cancel = dynamic_cast<const HeroCancelableEvent*>(&event);
             cancel && type == EventType::Cancelable) {
    eventReceiver->SendCancelable(cancel->cancelAttr);
  } else if (const auto* flash = dynamic_cast<const HeroColorEvent*>(&event); flash && type == EventType::ColorFlash) {
    eventReceiver->SendColor(flash->color, flash->duration, flash->isReset);
  }
}

void TimelineEventDetector::FireEffect(const HeroPosEvent& event) {
  const Ref<AccountManager> account = AccountManager::I();
  // Without an account manager no effect is held back.
  if (account && !account->config.IsEnableQualityLevel(event.quality_level)) return;
  effectCopy = event;
  const Ref<SceneObject> bone = FindTransform(event.base_bone);
  // Each mark becomes two digits: with variation 3, "hit_{variation}" turns into "hit_03". A
  // negative variation leaves the name as it is.
  for (size_t at; heroVariation >= 0 && (at = effectCopy.name.find(VariationMark)) != std::string::npos;) {
    effectCopy.name.replace(at, VariationMark.size(), fmt::format("{:02}", heroVariation));
  }
  if (event.type == EventType::SkillEffect) return eventReceiver->SendSkillEffect(bone, effectCopy);
  // If the bone was not found, its name is dropped too, so the receiver gets no name without an
  // object.
  eventReceiver->SendEffect(bone, bone ? event.base_bone : std::string_view(), effectCopy);
}

void TimelineEventDetector::FireFacial(const HeroFacialEvent& event) {
  if (!facialReceiver) return;
  switch (event.set_type) {
    case HeroFacialEvent::Type::Set: return facialReceiver->SendFacial(event.facial_id, event.face_index);
    case HeroFacialEvent::Type::Reset: return facialReceiver->ResetFacial(event.face_index);
    case HeroFacialEvent::Type::Default: return facialReceiver->SendFacialDefault(event.facial_id, event.face_index);
    case HeroFacialEvent::Type::DefOnce:
      return facialReceiver->SendFacialDefaultOnce(event.facial_id, event.face_index);
  }
}

void TimelineEventDetector::FireCommand(const HeroParamEvent& event) {
  const std::vector<int>& numbers = event.i_param;
  const std::vector<float>& values = event.f_param;
  if (event.type == EventType::Custom && customReceiver) {
    customReceiver->SendCustom(event.command, event.s_param, numbers, values);
  } else if (event.type == EventType::BoneScale && eventReceiver) {
    // A list that is too short makes `at` throw, which FireWindow catches and logs. This holds for
    // the special skill below as well.
    eventReceiver->SendBoneScale(event.s_param.at(0), {values.at(0), values.at(1), values.at(2)});
  } else if (event.type == EventType::SpecialSkill && eventReceiver) {
    // A command carries no rate or attribute, so it passes the defaults of HeroAttackEvent.
    eventReceiver->SendSpecialSkill(numbers.at(0), 1, 0);
  } else if (event.type == EventType::WeaponAnimator && !numbers.empty()) {
    for (const Ref<TimelineEventWeaponController>& weapon : weaponControllers) {
      // The second number is the state to play; it may be left out, as stopping does not use it.
      if (weapon) weapon->SetAnimator(static_cast<WeaponEventType>(numbers[0]), numbers.size() > 1 ? numbers[1] : 0);
    }
  }
}

void TimelineEventWeaponController::OnCreate() {
  TimelineEventDetector::OnCreate();
  // The base must have looked up the animator first. While that is disabled, AfterAnimationStep
  // returns early, so a weapon fires no events until a command starts it.
  StopAnimation();
}

void TimelineEventWeaponController::SetAnimator(WeaponEventType type, int32_t stateHash) {
  if (type == WeaponEventType::Stop) StopAnimation();
  // Other types, and a weapon without an animator, change nothing.
  if (type != WeaponEventType::PlayTimeline || !animator) return;
  animator->SetEnabled(true);
  // Starts the state from its beginning, even if it was stopped halfway.
  animator->Play(stateHash, 0, 0);
}

void TimelineEventWeaponController::StopAnimation() {
  if (animator) animator->SetEnabled(false);
}

}  // namespace Qel
