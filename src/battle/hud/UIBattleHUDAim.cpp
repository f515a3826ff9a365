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
  // The distance is taken to what the shot looks at, or to the player when it looks at nothing.
  // Searches add it to the weapon's range, because their rays begin at the camera.
  const SceneObject& subject = shot && shot->lookAt ? *shot->lookAt : *targetPlayer->object;
  const Vec2 pixels(camera.PixelSize());
  // The reticle is the screen's centre. A rectangle 1000 units high over 2000 pixels gives 0.5
  // units per pixel, and the max keeps a zero height from dividing.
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
  // With the camera 4 from the subject and a reach of 20, this is the point 24 along the ray.
  return view->ray.At(view->cameraDistance + weaponReach);
}

const UIBattleVirtualPad* UIBattleHUD::Pad() const {
  return Reach(battle, &StateBattle::cockpit, &Cockpit::uiBattleVirtualPad);
}

bool UIBattleHUD::IsCameraControlling() const {
  // The gyro counts as turning whenever it is switched on, even if the device is still.
  // AutoAim::Step may then pass from a held target to a better one.
  return (Pad() && Pad()->IsTurningCamera()) || AccountManager::I()->config.input.isUseGyro;
}

void UIBattleHUD::StartAutoAim() {
  const std::optional<AimView> view = View();
  if (!view || !AccountManager::I()->config.input.isAllowStartingAutoAim) return;
  // The first target may be null, in which case AutoAim::Step falls to its ordinary choice, if the
  // settings allow that.
  autoAim.Start(*view, ChooseFirstTarget(), primaryAutoAimMinimumTime);
}

Ref<AimTarget> UIBattleHUD::ChooseFirstTarget() {
  const std::optional<AimView> view = View();
  // Choose refills the candidate list but leaves the held target alone, so asking does not move
  // the aim.
  return view ? autoAim.Choose(*view, InputSettings::Current().reticle.firstAutoAimEnterRadius) : nullptr;
}

void UIBattleHUD::StepAim() {
  if (!isReticleEnable || !battle || !battle->cockpit) return;
  const std::optional<AimView> view = View();
  if (!view) return;
  StepAutoAim(*view);
  // The marks are found through the target list, so they must come off before Search replaces it;
  // otherwise a target that left the reticle would keep its mark.
  SetReticleCandidates(false);
  reticleTargets.Search(*view);
  SetReticleCandidates(true);
  StepSniperZoom();

  const bool isLocked = bool(GetReticleAttackTarget());
  const Ref<AimTarget>& held = autoAim.Current();
  // Counts only for a held target that is not locked: at 27.3 with a range of 25 it is 2.3,
  // rounded up below. Within range it is negative.
  const float beyondRange = isLocked || !held ? 0 : view->DistanceTo(*held) - view->weapon.Range();
  UIBattleReticle& reticle = OnChangeWeapon(view->weapon);
  reticle.OnChangeAmmo(view->weapon);
  reticle.ShowLock(view->weapon, isLocked, Time::Delta());
  reticle.ShowMarks(targetPlayer->States().aim.CanMeleeAttack(), Ceil(beyondRange));
}

void UIBattleHUD::ChangeReticleEnable(bool enable) {
  isReticleEnable = enable;
  // Enabling only sets the flag; the next StepAim turns on the reticle that fits the weapon.
  if (enable) return;
  SetReticleCandidates(false);
  reticleTargets.Clear();
  autoAim.Clear();
  for (const Ref<UIBattleReticle>& reticle : reticles) reticle->object->SetActive(false);
  transformLockonCursor->object->SetActive(false);
}

UIBattleReticle& UIBattleHUD::OnChangeWeapon(const Weapon& weapon) {
  UIBattleReticle& chosen = *reticles[static_cast<size_t>(weapon.Data().aimType)];
  // Weapons of the same aim type share a reticle, so a change between them needs no switch.
  if (chosen.object->IsActiveSelf()) return chosen;
  for (const Ref<UIBattleReticle>& reticle : reticles) reticle->object->SetActive(reticle.Get() == &chosen);
  uiFloatPlayerStatus->object->SetParent(chosen.rootPlayerStatus, Keep::LocalPose);
  return chosen;
}

void UIBattleHUD::StepAutoAim(const AimView& view) {
  const Config::Input& settings = AccountManager::I()->config.input;
  const AutoAim::Mode mode{settings.isAllowAutoAim, settings.isAllowStartingAutoAim, IsCameraControlling()};
  // Step returns a target only when a held one has stopped being valid. The icon also needs it to
  // be a player whose death the viewed player caused, so merely losing sight of someone shows
  // none.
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
    // Walls carry no target, and chests are left without this mark.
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
  // Plays once, on the step that crosses 0: 0.02 left at 0.016 a frame plays on the second.
  // Setting the time to 0 beforehand cancels it, as the return above then comes first.
  if (reticleMaskFadeCurTime <= 0) sniperMoveReticle->PlayFromBeginning();
}

void UIBattleHUD::SetSniperReticleChargeRate(float rate) {
  sliderWeaponReady->SetFillAmount(rate);
  sliderWeaponReadyAnim->SetActive(rate >= 1);
}

}  // namespace Qel
