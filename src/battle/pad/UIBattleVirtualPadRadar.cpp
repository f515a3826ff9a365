/*
 * Finds the opponents worth an arrow and deals a small pool of arrows out to them. In each frame
 * with a viewed player, FrameStep empties the buffer, lets Search fill, filter, sort and shorten
 * it, assigns arrows to the targets and then steps the arrows. Along the way RadarSearch writes
 * sight, marking and stealth into the cockpit's outline records, for drones as well, though drones
 * get no arrow.
 */
#include "battle/pad/UIBattleVirtualPadRadar.h"

#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/drones/DroneClient.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/pad/UIBattleVirtualPadEnemyRadar.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"

namespace Qel {

namespace {

const Registered<UIBattleVirtualPadRadar> radarClass;

// What one frame's search knows of the viewer.
class RadarSearch {
 public:
  explicit RadarSearch(Cockpit& cockpit)
      : cockpit(cockpit),
        viewer(*cockpit.targetPlayer),
        cameraPosition(cockpit.camera->object->Position()),
        markingRange(viewer.statusEffects.Strongest(Game::Skill::Id::Marking)) {
    // Room for one hit is enough, since the question is just whether there is any.
    std::array<Ref<Collider>, 1> colliderBuffer;
    isCameraInObstacle = !Physics::OverlapSphere(cameraPosition, 0.01f, obstacles, colliderBuffer).empty();
  }

  // Both note what they find in the cockpit's outline records. This one returns whether the player is on the radar.
  bool CheckPlayer(const PlayerClient& player) const {
    // Cleared before the team check, so that a target which is no longer a valid opponent loses
    // its old flags.
    OutlineDisplayInfo& info = ClearedInfo(player);
    if (!IsOpponent(player)) return false;
    const Battle::StatusEffectList& effects = player.statusEffects;
    if (effects.Has(Game::Skill::Id::Stealth)) {
      info.isStealth = true;
    } else if (effects.Has(Game::Skill::Id::Paint) || effects.HasDiscoveredBy(viewer.GetObjectId())) {
      // Needs neither range nor a clear line here, though CanShow still drops the arrow of a
      // player beyond the search range.
      info.isInRadarSight = info.isMarking = true;
    } else {
      Look(player, info);
    }
    return info.isInRadarSight;
  }
  void CheckDrone(const DroneClient& drone) const {
    OutlineDisplayInfo& info = ClearedInfo(drone);
    if (IsOpponent(drone)) Look(drone, info);
  }

  float SquaredDistanceOf(const AimTarget& target) const {
    return SquaredLength(target.GetAimTargetPosition() - cameraPosition);
  }

 private:
  bool IsOpponent(const AimTarget& target) const {
    return target.TeamId() != viewer.teamId && target.IsValidAimTarget();
  }

  OutlineDisplayInfo& ClearedInfo(const AimTarget& target) const {
    OutlineDisplayInfo& info = cockpit.GetOrAddOutlineDisplayInfo(target.GetObjectId());
    info.isInRadarSight = info.isMarking = info.isStealth = false;
    return info;
  }

  void Look(const AimTarget& target, OutlineDisplayInfo& info) const {
    const float distance = std::sqrt(SquaredDistanceOf(target));
    // Marking works through obstacles, unlike sight below. A range of 0 marks nobody, not even at
    // distance 0.
    info.isMarking = markingRange > 0 && distance <= markingRange;
    // The linecast stands last, so it is spent only on targets that pass the two cheap tests.
    info.isInRadarSight = distance <= viewer.CharacterSettings().enemySearchRange && !isCameraInObstacle &&
                          !Physics::Linecast(cameraPosition, target.GetAimTargetPosition(), obstacles);
  }

  // Members are initialised in this order. As markingRange reads viewer, viewer must stay above
  // it.
  Cockpit& cockpit;
  const PlayerShared& viewer;
  const Vec3 cameraPosition;
  const float markingRange;
  const QueryFilter obstacles{GroundLayers, Side::Client};
  bool isCameraInObstacle = false;
};

}  // namespace

void UIBattleVirtualPadRadar::Fields(FieldVisitor& f) {
  f("enemyRadarRoot", enemyRadarRoot);
  f("enemyRadarPrefab", enemyRadarPrefab);
  f("enemyRadarMaxNum", enemyRadarMaxNum);
}

void UIBattleVirtualPadRadar::FrameStep() {
  const UIBattleVirtualPad& pad = *object->Get<UIBattleVirtualPad>();
  if (!pad.TargetPlayer()) return;
  // TargetPlayer is empty without a battle or a cockpit, so the check above covers both of these
  // pointers.
  Cockpit& cockpit = *pad.battle->cockpit;
  enemyRadarTargetBuffer.clear();
  if (pad.battle->rule->CanSearchEnemy()) Search(cockpit);

  for (const Ref<AimTarget>& target : enemyRadarTargetBuffer) AssignItem(target);
  for (const Ref<UIBattleVirtualPadEnemyRadar>& item : enemyRadars) {
    // A target that left the buffer is let go, and its arrow fades out before it can serve
    // another.
    if (std::ranges::count(enemyRadarTargetBuffer, item->aimTarget) == 0) item->aimTarget = nullptr;
    item->UpdateView(cockpit);
  }
}

void UIBattleVirtualPadRadar::Search(Cockpit& cockpit) {
  const RadarSearch search(cockpit);
  const BattleClient& client = *cockpit.battle->battleClient;
  for (const Ref<PlayerClient>& player : client.players) {
    if (search.CheckPlayer(*player)) enemyRadarTargetBuffer.push_back(player);
  }
  for (const Ref<DroneClient>& drone : client.drones) search.CheckDrone(*drone);
  std::erase_if(enemyRadarTargetBuffer, [&](const Ref<AimTarget>& target) {
    return !UIBattleVirtualPadEnemyRadar::CanShow(*target, *enemyRadarRoot, cockpit);
  });
  constexpr float ShownRate = 0.7f;  // who has an arrow keeps it until another one is clearly nearer
  // The rate applies to squared distances. A shown target at 10 scores 70, so a newcomer at 9
  // scores 81 and stays behind it, while one at 8 scores 64 and passes.
  std::ranges::sort(enemyRadarTargetBuffer, {}, [&](const Ref<AimTarget>& target) {
    return search.SquaredDistanceOf(*target) * (HasItem(target) ? ShownRate : 1);
  });
  if (std::ssize(enemyRadarTargetBuffer) > enemyRadarMaxNum) enemyRadarTargetBuffer.resize(enemyRadarMaxNum);
}

bool UIBattleVirtualPadRadar::HasItem(const Ref<AimTarget>& target) const {
  return std::ranges::any_of(enemyRadars, [&](const auto& item) { return item->aimTarget == target; });
}

void UIBattleVirtualPadRadar::AssignItem(Ref<AimTarget> target) {
  using Item = Ref<UIBattleVirtualPadEnemyRadar>;
  if (HasItem(target)) return;

  const auto free =
      std::ranges::find_if(enemyRadars, [](const Item& item) { return item->IsInactive() && !item->aimTarget; });
  if (free != enemyRadars.end()) {
    (*free)->aimTarget = target;
  } else if (std::ssize(enemyRadars) < enemyRadarMaxNum) {
    // The pool grows to the maximum and is then reused. While every arrow is taken or fading, a
    // new target goes without and is tried again in the next frame that finds it.
    enemyRadars.push_back(Instantiate(*enemyRadarPrefab, enemyRadarRoot)->Get<UIBattleVirtualPadEnemyRadar>());
    enemyRadars.back()->aimTarget = target;
  }
}

}  // namespace Qel
