/*
 * Carries out the animation events of one object as effects, sounds, voices and bone scales. On
 * creation it finds its actor and hands itself to the detector as receiver; the bone dictionary is
 * filled at start, or later for an actor whose parts are not combined yet. An effect goes from
 * bone lookup through PlaceEvent to the EffectManager and then a finishing step. Looping sounds
 * stay listed in loopSeOutroList until their layer moves to another state or the component is
 * disabled.
 */
#include "actor/events/TimelineEventHandler.h"

#include "actor/Actor.h"
#include "actor/IActorOwner.h"
#include "actor/events/TimelineEventDetector.h"
#include "audio/CharacterVoicePlayer.h"
#include "audio/SoundManager.h"
#include "audio/SoundSettings.h"
#include "engine/app/Screen.h"
#include "engine/physics/Collider.h"
#include "engine/ui/canvas/Canvas.h"
#include "render/effects/EffectManager.h"
#include "render/movers/Movers.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<TimelineEventHandler> registered;

// An effect on the canvas is made for a screen that is this many units high.
constexpr float CanvasEffectHeight = 10;

// Null on a server, and before the sounds are set up.
SoundManager* Sounds() {
  SoundManager* sounds = SoundManager::I().Get();
  return sounds && sounds->IsReady() ? sounds : nullptr;
}

// Needs the effect to exist already, since it changes the finished object. On a canvas it flattens
// the depth to 0 and overwrites the scale the effect was created with: a screen 1080 high with a
// canvas scale factor of 2 gives 1080 / 2 / 10 = 54.
void FinalizeCreateEffect(SceneObject& effect, const EventPlacement& placed) {
  if (placed.isFixRotation) effect.GetOrAdd<FixWorldRotation>()->Setup(placed.rotation);
  if (!placed.canvas) return;
  effect.SetLocalPosition({effect.LocalPosition().x, effect.LocalPosition().y, 0});
  effect.SetLocalScale(
      Vec3(static_cast<float>(Screen::I()->Size().y) / placed.canvas->ScaleFactor() / CanvasEffectHeight));
}

}  // namespace

void TimelineEventHandler::OnCreate() {
  actor = object->GetInParents<Actor>(Inactive::Include);
  RegisterSelfToBattleHeroAnimation();
  if (HasVoice() && !GameManager::IsServer()) voicePlayer = object->GetOrAdd<CharacterVoicePlayer>();
}

void TimelineEventHandler::OnStart() {
  // An actor that is not ready yet registers the bones when it is.
  if (!actor || actor->isPartsCombined) RegisterBones(/*forceRegister=*/false);
  if (!voicePlayer || !actor) return;
  if (Owner()) {
    voicePlayer->SetOwner(object, actor->character.characterId);
  } else {
    voicePlayer->SetCharacterId(actor->character.characterId);
  }
  voicePlayer->SetActor(actor.As<IVoiceActor>());
}

void TimelineEventHandler::OnDisable() {
  // Emptying the list first means no entry can be stopped twice, and the list ends up empty even
  // where there is no sound manager.
  for (const LoopSeOutro& loop : std::exchange(loopSeOutroList, {})) {
    if (SoundManager* sounds = Sounds()) sounds->StopSeIff(loop.slotIndex, loop.filePath);
  }
}

Ref<IActorOwner> TimelineEventHandler::Owner() const { return actor ? actor->player : nullptr; }

void TimelineEventHandler::RegisterSelfToBattleHeroAnimation() {
  const Ref<TimelineEventDetector> detector = object->Get<TimelineEventDetector>();
  if (!detector) return;
  detector->SetEventReceiver(this);
  detector->SetCustomReceiver(this);
}

void TimelineEventHandler::RegisterBones(bool forceRegister) {
  if (!bones.IsEmpty() && !forceRegister) return;
  bones.Clear();
  bones.RegisterTree(*object);
}

// Without an owner nothing is muted, so the lobby plays events flagged OnlyManual too.
bool TimelineEventHandler::IsMuted(const TimelineEvent& event) const {
  const Ref<IActorOwner> owner = Owner();
  return event.IsEventFlag(EventFlag::OnlyManual) && owner && !owner->HasCockpit();
}

// --- Placement and effects ---

Ref<SceneObject> TimelineEventHandler::BoneOf(const HeroPosEvent& event) const {
  // A viewer bone wins over a bone of the same name in the dictionary. An empty name skips the
  // dictionary and gives null, which PlaceEvent then has to place by the object itself.
  const Ref<SceneObject> viewerBone = FindViewerBone(event.base_bone);
  return viewerBone || event.base_bone.empty() ? viewerBone : bones.Find(event.base_bone);
}

EventPlacement TimelineEventHandler::GetEventWorldPosition(const HeroPosEvent& event) const {
  return PlaceEvent(BoneOf(event), event.base_bone, *object, EventSeat::Of(event));
}

EventPlacement TimelineEventHandler::GetEventWorldPosition(Ref<SceneObject> bone, const HeroPosEvent& event) const {
  // Uses the given bone's own name and ignores the one in the event; a null bone goes in with an
  // empty name.
  return PlaceEvent(bone, bone ? bone->name : std::string_view(), *object, EventSeat::Of(event));
}

Ref<SceneObject> TimelineEventHandler::CreateEffect(const HeroAttackEvent& event, std::string_view assetName) {
  return CreateEffect(BoneOf(event), event.base_bone, event, assetName);
}

Ref<SceneObject> TimelineEventHandler::CreateEffect(Ref<SceneObject> base, std::string_view baseName,
                                                    const HeroPosEvent& event, std::string_view assetName) {
  if (assetName.empty()) return nullptr;
  const EventPlacement placed = PlaceEvent(base, baseName, *object, EventSeat::Of(event));
  // Goes through the virtual overload, so a subclass can change how an order is carried out while
  // placement and finishing stay the same.
  const Ref<SceneObject> effect = CreateEffect({.path = assetName,
                                                .position = placed.position,
                                                .rotation = placed.rotation,
                                                .scale = event.offscale * event.particle_scale,
                                                .parent = placed.parent});
  if (effect) FinalizeCreateEffect(*effect, placed);
  return effect;
}

std::span<const std::string> TimelineEventHandler::FxSuffixes() {
  fxAdditionalNames.clear();
  if (const Ref<IActorOwner> owner = Owner()) owner->GetFxAdditionalNames(fxAdditionalNames);
  // The list is never empty, so a caller that loops over it still makes the plain effect once.
  if (fxAdditionalNames.empty()) fxAdditionalNames.emplace_back();
  return fxAdditionalNames;
}

std::span<const std::string> TimelineEventHandler::FxSuffixes(const TimelineEvent& event) {
  if (event.IsEventFlag(EventFlag::AddEnchantName)) return FxSuffixes();
  // Reuses the buffer of the other overload, so a span returned earlier by either one no longer
  // holds its old contents.
  fxAdditionalNames.assign(1, {});
  return fxAdditionalNames;
}

Ref<SceneObject> TimelineEventHandler::CreateEffect(const EffectOrder& ordered) {
  const Ref<EffectManager> effects = EffectManager::I();
  return effects ? effects->CreateEffect(ordered) : nullptr;
}

Ref<SceneObject> TimelineEventHandler::SendEffect(Ref<SceneObject> base, std::string_view baseName,
                                                  const HeroPosEvent& event) {
  return IsMuted(event) ? nullptr : CreateEffect(base, baseName, event, event.name);
}

void TimelineEventHandler::SendColor(const Color& color, float duration, bool isReset) {
  if (!actor) return;
  // A duration of 0 or less becomes the largest float, which keeps the colour until something
  // replaces or restores it. A reset ignores both colour and duration.
  isReset ? actor->RestoreColor() : actor->SetColor(color, duration > 0 ? duration : std::numeric_limits<float>::max());
}

// --- Sounds ---

void TimelineEventHandler::SendSE(std::string_view name) {
  if (SoundManager* sounds = Sounds()) sounds->PlaySe(name);
}

// Call this only after Sounds() has returned a manager, as SendSE does, because the result is used
// unchecked here. Without an actor the character is Invalid, and without an owner the ground
// collider is null.
std::string_view TimelineEventHandler::FootstepFile(int variant) const {
  const Ref<IActorOwner> owner = Owner();
  return Sounds()->GetWalkGroundSeFilePath(actor ? actor->character.characterId : Game::CharacterId::Invalid,
                                           Game::StageMaterialOf(owner ? owner->GroundCollider().Get() : nullptr),
                                           variant);
}

void TimelineEventHandler::SendSE(Ref<SceneObject> bone, const HeroSoundEvent& event) {
  SoundManager* sounds = Sounds();
  if (!sounds || IsMuted(event)) return;
  // Values 1 and 2 choose footstep variants 0 and 1, whose file depends on character and ground;
  // with other values the event's own name is played.
  const bool isFootstep = event.extra_play == 1 || event.extra_play == 2;
  const std::string_view file = isFootstep ? FootstepFile(event.extra_play - 1) : event.name;
  for (LoopSeOutro& loop : loopSeOutroList) {
    // A loop of the same file already running on this layer is taken over by the new state instead
    // of being started again. If state A began it and state B sends it too, the entry now carries
    // B, and a change to B leaves it playing. This comes before the bone check, so it works
    // without a bone as well.
    if (!event.isLoop || loop.filePath != file || loop.layer != event.playedLayer) continue;
    loop.stateHash = event.stateShortNameHash;
    return;
  }
  if (!bone) return;
  const int slot = sounds->PlaySeTimelineEvent(file, sounds->CommonSettings().player.seCutoffDistance,
                                               bone->Position() + event.offset, event.isLoop, event.pitch_info);
  // Only loops that got a slot are remembered, since they are the ones that must be ended later.
  if (event.isLoop && slot != SoundManager::InvalidSlotIndex) {
    loopSeOutroList.push_back({std::string(file), event.outro_name, event.stateShortNameHash, event.playedLayer, slot});
  }
}

void TimelineEventHandler::SendAnimatorStateChanged(int32_t /*prevStateHash*/, int32_t nextStateHash, int layer) {
  SoundManager* sounds = Sounds();
  if (!sounds) return;
  // Ends the loops of this layer that do not belong to the state being entered; other layers are
  // untouched. The predicate also does the stopping, so each entry it removes has been dealt with.
  std::erase_if(loopSeOutroList, [&](const LoopSeOutro& loop) {
    if (loop.layer != layer || loop.stateHash == nextStateHash) return false;
    // The outro is tried first and gets the loop's slot. If there is none, or it gets no slot, the
    // loop is stopped directly.
    const bool playsOutro =
        !loop.outroFilePath.empty() &&
        sounds->PlayLoopEndSe(loop.slotIndex, loop.filePath, loop.outroFilePath) != SoundManager::InvalidSlotIndex;
    if (!playsOutro) sounds->StopSeIff(loop.slotIndex, loop.filePath);
    return true;
  });
}

void TimelineEventHandler::SendVoice(Ref<SceneObject> bone, const HeroSoundEvent& event) {
  SoundManager* sounds = Sounds();
  if (!sounds || !voicePlayer || IsMuted(event)) return;
  if (const Ref<IActorOwner> owner = Owner()) {
    const auto group = static_cast<SoundDefine::SoundMotionGroup>(event.cooldown_id);
    // The reference writes into the owner's own array, so the cooldown holds for later voices of
    // the same group. It is set before the voice is requested, whether or not one then plays.
    // Without an owner there is no cooldown.
    float& cooldown = owner->VoicePlayCooldowns()[SoundManager::GetMotionGroupEnumIndex(group)];
    if (cooldown > 0) return;
    cooldown = sounds->GetCooldownDuration(group);
  }
  CharacterVoicePlayer::TimelineVoiceParam param{event.pitch_info};
  // Unlike a sound effect, a voice still plays without a bone; it just keeps the parameter's
  // default position and cutoff.
  if (bone) {
    param.cutoffDistance = sounds->CommonSettings().player.voiceCutoffDistance;
    param.position = bone->Position();
  }
  if (event.name.empty()) {
    voicePlayer->PlayTimelineVoice(static_cast<SoundDefine::VoiceGroupId>(event.group_id), param);
  } else {
    voicePlayer->PlayTimelineVoice(event.name, param);
  }
}

// --- Bone scales ---

void TimelineEventHandler::SendBoneScale(std::string_view boneName, const Vec3& scale) {
  // Only records the scale, replacing an earlier one for that name; AfterAnimationStep applies it.
  // The key string is built only for a name not seen before.
  const auto known = boneScales.find(boneName);
  (known != boneScales.end() ? known->second : boneScales[std::string(boneName)]) = scale;
}

std::optional<Vec3> TimelineEventHandler::SendBoneScaleContinue(std::string_view boneName, const Vec3& scale) {
  std::optional<Vec3> previous;
  // Bones that no longer exist are skipped. With two bones at scales 1 and 2, both get the new
  // scale and 2 is returned.
  for (const Ref<SceneObject>& bone : bones.All(boneName)) {
    if (!bone) continue;
    previous = bone->LocalScale();
    bone->SetLocalScale(scale);
  }
  return previous;
}

void TimelineEventHandler::AfterAnimationStep() {
  // Repeated every frame because animation may have written the bones again. Entries are not
  // removed, so sending a scale of 1 is the way to undo one.
  for (const auto& [boneName, scale] : boneScales) SendBoneScaleContinue(boneName, scale);
}

}  // namespace Qel
