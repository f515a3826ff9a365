// The HUD as the aiming service: the reticle, what lies under it, and the auto-aim's cursor.

#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/aim/UIBattleReticle.h"
#include "battle/hud/floats/UIFloatPlayerStatus.h"
#include "battle/loot/TreasureChest.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/tween/Tweener.h"
#include "shell/GameManager.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

const FramePass aiming(
    FrameStage::Followers, "Reticle", [] { ForEachEnabled<UIBattleHUD>(&UIBattleHUD::StepAim); }, -1);

}  // namespace

std::optional<AimView> UIBattleHUD::View() const {
  const Ref<Weapon> weapon = targetPlayer ? targetPlayer->status.CurrentWeapon() : nullptr;
  if (!weapon) return std::nullopt;
  const Camera& camera = *GameManager::I()->mainCamera;
  const Ref<VirtualCamera> shot = GameManager::I()->cameraBrain->ActiveCamera();
  const SceneObject& subject = shot && shot->lookAt ? *shot->lookAt : *targetPlayer->object;
  const Vec2 pixels(camera.PixelSize());
  return AimView{.player = *targetPlayer,
                 .weapon = *weapon,
                 .camera = camera,
                 .screenPoint = pixels / 2.0f,
                 .ray = camera.ScreenToRay(pixels / 2.0f),
                 .unitsPerPixel = Rectangle().Size().y / std::max(pixels.y, 1.0f),
                 .cameraDistance = glm::distance(camera.object->Position(), subject.Position())};
}

std::optional<Vec3> UIBattleHUD::GetReticleLookAtPosition(float weaponReach) const {
  if (const ReticleTarget* nearest = GetNearestReticleAttackTargetOrWall()) return nearest->position;
  const std::optional<AimView> view = View();
  if (!view) return std::nullopt;
  return view->ray.At(view->cameraDistance + weaponReach);
}

const UIBattleVirtualPad* UIBattleHUD::Pad() const {
  return Reach(battle, &StateBattle::cockpit, &Cockpit::uiBattleVirtualPad);
}

bool UIBattleHUD::IsCameraControlling() const {
  return (Pad() && Pad()->IsTurningCamera()) || AccountManager::I()->config.input.isUseGyro;
}

void UIBattleHUD::StartAutoAim() {
  const std::optional<AimView> view = View();
  if (!view || !AccountManager::I()->config.input.isAllowStartingAutoAim) return;
  const std::optional<HeldAim> held = std::exchange(heldAim, std::nullopt);
  autoAim.Start(*view, held ? ChooseNextTarget(*view, *held) : ChooseFirstTarget(), primaryAutoAimMinimumTime);
}

void UIBattleHUD::StepHeldAim() {
  constexpr float Pause = 0.1f;  // the pad is free for a frame or two before the aim goes on
  heldAim->hasTurned |= IsCameraControlling();
  heldAim->secondsWithoutTouch = Pad() && Pad()->IsPressActorPad() ? 0 : heldAim->secondsWithoutTouch + Time::Delta();
  if (heldAim->secondsWithoutTouch > Pause) heldAim.reset();
}

Ref<AimTarget> UIBattleHUD::ChooseNextTarget(const AimView& view, const HeldAim& held) {
  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  if (held.hasTurned) {
    // Nobody turns from a rival to a chest.
    const bool wasThing = !held.target.As<PlayerShared>();
    autoAim.UpdateAutoAimCandidates(view, tuning.autoAimEnterRadius);
    const AutoAim::Candidate* best =
        autoAim.GetHighestPriorityAutoAimTarget({.includeDrone = wasThing, .includeTreasureChest = wasThing});
    if (best) return best->aimTarget;
  }
  autoAim.UpdateAutoAimCandidates(view, tuning.firstAutoAimEnterRadius);
  const bool isInView =
      std::ranges::count(autoAim.AutoAimCandidates(), held.target, &AutoAim::Candidate::aimTarget) > 0;
  return isInView ? held.target : nullptr;
}

Ref<AimTarget> UIBattleHUD::ChooseFirstTarget() {
  const std::optional<AimView> view = View();
  if (!view) return nullptr;
  const Ref<AimTarget> first = autoAim.Choose(*view, InputSettings::Current().reticle.firstAutoAimEnterRadius);
  if (first && !first.As<TreasureChestShared>()) return first;
  // Nobody means to turn to a chest while a rival shoots from the edge of the screen.
  const Ref<AimTarget> opponent = FindOpponentInFight(*view);
  return opponent ? opponent : first;
}

Ref<AimTarget> UIBattleHUD::FindOpponentInFight(const AimView& view) {
  autoAim.UpdateAutoAimCandidates(view, std::nullopt);
  const AutoAim::Candidate* nearest = nullptr;
  for (const AutoAim::Candidate& candidate : autoAim.AutoAimCandidates()) {
    const bool isRival = candidate.kind == AutoAim::Kind::Player || candidate.kind == AutoAim::Kind::Enemy;
    if (!isRival || (nearest && nearest->distance < candidate.distance)) continue;
    const Vec3 place = view.camera.WorldToViewport(candidate.aimTarget->GetAimTargetPosition());
    const bool isOnScreen = place.z > 0 && std::abs(place.x - 0.5f) < 0.5f && std::abs(place.y - 0.5f) < 0.5f;
    const int32_t id = candidate.aimTarget->GetObjectId();
    if (isOnScreen && battle->cockpit->GetOrAddOutlineDisplayInfo(id).forceVisibleDuration > 0) nearest = &candidate;
  }
  return nearest ? nearest->aimTarget : nullptr;
}

void UIBattleHUD::StepAim() {
  if (!isReticleEnable || !battle || !battle->cockpit) return;
  const std::optional<AimView> view = View();
  if (!view) return;
  StepAutoAim(*view);
  SetReticleCandidates(false);
  reticleTargets.Search(*view);
  SetReticleCandidates(true);
  StepSniperZoom();

  const bool isLocked = bool(GetReticleAttackTarget());
  const float beyondRange = isLocked            ? 0
                            : autoAim.Current() ? view->DistanceTo(*autoAim.Current()) - view->weapon.Range()
                                                : view->MetresBeyondRange();
  UIBattleReticle& reticle = OnChangeWeapon(view->weapon);
  reticle.OnChangeAmmo(view->weapon);
  reticle.ShowLock(view->weapon, isLocked, Time::Delta());
  const bool holdsNothing = !isLocked && !autoAim.Current();
  const bool isCovered = reticleTargets.IsCovered() || (!isLocked && autoAim.MissesCoveredRival()) ||
                         (holdsNothing && view->IsCovered(battle->cockpit->nearbyChest));
  reticle.ShowMarks(targetPlayer->States().aim.CanMeleeAttack(), Ceil(beyondRange), isCovered, Time::Delta());
}

void UIBattleHUD::ChangeReticleEnable(bool enable) {
  isReticleEnable = enable;
  if (enable) return;
  SetReticleCandidates(false);
  reticleTargets.Clear();
  autoAim.Clear();
  for (const Ref<UIBattleReticle>& reticle : reticles) reticle->object->SetActive(false);
  transformLockonCursor->object->SetActive(false);
}

UIBattleReticle& UIBattleHUD::OnChangeWeapon(const Weapon& weapon) {
  UIBattleReticle& chosen = *reticles[static_cast<size_t>(weapon.Data().aimType)];
  if (chosen.object->IsActiveSelf()) return chosen;
  for (const Ref<UIBattleReticle>& reticle : reticles) reticle->object->SetActive(reticle.Get() == &chosen);
  uiFloatPlayerStatus->object->SetParent(chosen.rootPlayerStatus, Keep::LocalPose);
  return chosen;
}

void UIBattleHUD::StepAutoAim(const AimView& view) {
  const Config::Input& settings = AccountManager::I()->config.input;
  const AutoAim::Mode mode{settings.isAllowAutoAim, settings.isAllowStartingAutoAim, IsCameraControlling()};
  const Ref<PlayerShared> fallen = autoAim.Step(view, mode, Time::Delta()).As<PlayerShared>();
  if (fallen && fallen->causeOfDying && fallen->causeOfDying->ownerObjectId == targetPlayer->GetObjectId()) {
    ShowKillIcon();
  }

  const Ref<AimTarget>& held = autoAim.Current();
  transformLockonCursor->object->SetActive(bool(held));
  if (held) transformLockonCursor->SetAnchoredPosition(view.OffsetOf(held->GetShownAimTargetPosition()));
}

void UIBattleHUD::ShowKillIcon() const {
  animKillIcon->object->SetActive(true);
  animKillIcon->Play();
}

void UIBattleHUD::SetReticleCandidates(bool isCandidate) const {
  if (!battle || !battle->cockpit) return;
  for (const ReticleTarget& target : reticleTargets.All()) {
    if (!target.aimTarget || target.aimTarget.As<TreasureChestShared>()) continue;
    battle->cockpit->GetOrAddOutlineDisplayInfo(target.aimTarget->GetObjectId()).isReticleCandidate = isCandidate;
  }
}

void UIBattleHUD::SetReticleFadeIn(float fadeTime) {
  reticleMaskFadeCurTime = fadeTime;
  sliderWeaponReadyAnim->SetActive(false);
  sniperMoveReticle->Stop();
  sniperMoveReticle->Sample(0);
}

void UIBattleHUD::StepSniperZoom() {
  if (reticleMaskFadeCurTime <= 0) return;
  reticleMaskFadeCurTime -= Time::Delta();
  if (reticleMaskFadeCurTime <= 0) sniperMoveReticle->PlayFromBeginning();
}

void UIBattleHUD::SetSniperReticleChargeRate(float rate) {
  sliderWeaponReady->SetFillAmount(rate);
  sliderWeaponReadyAnim->SetActive(rate >= 1);
}

}  // namespace Qel
