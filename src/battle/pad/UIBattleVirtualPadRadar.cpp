#include "battle/pad/UIBattleVirtualPadRadar.h"

#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/ui/canvas/Graphic.h"

namespace Qel {

namespace {
const Registered<UIBattleVirtualPadRadar> radarClass;
}

void UIBattleVirtualPadRadar::Fields(FieldVisitor& f) {
  f("enemyRadarPrefab", enemyRadarPrefab);
  f("enemyRadarMaxNum", enemyRadarMaxNum);
  f("inoutAnimationDuration", inoutAnimationDuration);
  f("colorGradient", colorGradient);
  f("curveScale", curveScale);
}

void UIBattleVirtualPadRadar::FrameStep() {
  const UIBattleVirtualPad& pad = *object->Get<UIBattleVirtualPad>();
  if (!pad.TargetPlayer()) return;
  targets.clear();
  if (pad.battle->rule->CanSearchEnemy()) Search(pad);
  for (const Ref<AimTarget>& target : targets) AssignArrow(target);
  for (Arrow& arrow : arrows) UpdateView(arrow, *pad.battle->cockpit);
}

bool UIBattleVirtualPadRadar::Check(const AimTarget& target, Cockpit& cockpit) {
  using Id = Game::Skill::Id;
  const PlayerShared& viewer = *cockpit.targetPlayer;
  OutlineDisplayInfo& info = cockpit.GetOrAddOutlineDisplayInfo(target.GetObjectId());
  info.isInRadarSight = info.isMarking = info.isStealth = false;
  if (target.TeamId() == viewer.teamId || !target.IsValidAimTarget()) return false;

  const Battle::StatusEffectList& effects = *target.StatusEffects();
  info.isStealth = effects.Has(Id::Stealth);
  if (info.isStealth) return false;

  const Vec3 eye = cockpit.camera->object->Position();
  const float distance = glm::distance(eye, target.GetAimTargetPosition());
  const bool isGivenAway = effects.Has(Id::Paint) || effects.HasDiscoveredBy(viewer.GetObjectId());
  info.isMarking = isGivenAway || distance < viewer.statusEffects.Strongest(Id::Marking);
  info.isInRadarSight =
      isGivenAway || (distance <= viewer.CharacterSettings().enemySearchRange &&
                      !Physics::Linecast(eye, target.GetAimTargetPosition(), {GroundLayers, Side::Client}));
  return info.isInRadarSight;
}

void UIBattleVirtualPadRadar::Search(const UIBattleVirtualPad& pad) {
  Cockpit& cockpit = *pad.battle->cockpit;
  for (const Ref<PlayerClient>& player : pad.battle->battleClient->players) {
    if (player && Check(*player, cockpit)) targets.push_back(player);
  }
  const Vec3 eye = cockpit.camera->object->Position();
  std::ranges::sort(targets, {},
                    [&](const Ref<AimTarget>& target) { return SquaredLength(target->GetOwnerPosition() - eye); });
}

void UIBattleVirtualPadRadar::AssignArrow(Ref<AimTarget> target) {
  if (std::ranges::count(arrows, target, &Arrow::target) > 0) return;
  const auto free = std::ranges::find_if(arrows, [](const Arrow& arrow) { return !arrow.target; });
  if (free != arrows.end()) {
    free->target = target;
  } else if (std::ssize(arrows) < enemyRadarMaxNum) {
    const Ref<SceneObject> made = Instantiate(*enemyRadarPrefab, enemyRadarPrefab->Parent());
    arrows.push_back({made, made->GetInChildren<Graphic>(Inactive::Include), target});
  }
}

void UIBattleVirtualPadRadar::UpdateView(Arrow& arrow, const Cockpit& cockpit) const {
  bool isOpen = arrow.target && std::ranges::count(targets, arrow.target) > 0;
  float distanceRate = 1;
  if (arrow.target) {
    const PlayerShared& viewer = *cockpit.targetPlayer;
    const Vec3 way = arrow.target->GetOwnerPosition() - viewer.GetOwnerPosition();
    const float bearing = SignedAngle(ProjectOnPlane(cockpit.camera->object->Forward(), Axis::Up),
                                      ProjectOnPlane(way, Axis::Up), Axis::Up);
    distanceRate = glm::length(way) / viewer.CharacterSettings().enemySearchRange;
    isOpen = isOpen && std::abs(bearing) <= 90 && distanceRate <= 1;
    arrow.object->SetLocalRotation(FromEuler({0, 0, -bearing}));
  }

  arrow.alpha = MoveTowards(arrow.alpha, isOpen ? 1.0f : 0.0f, Time::Delta() / inoutAnimationDuration);
  arrow.object->SetActive(arrow.alpha > 0);
  if (arrow.alpha <= 0) {
    arrow.target = nullptr;
    return;
  }
  arrow.image->SetColor(colorGradient.Evaluate(distanceRate).WithAlpha(arrow.alpha));
  arrow.image->object->SetLocalScale(Vec3(curveScale.Evaluate(distanceRate)));
}

}  // namespace Qel
