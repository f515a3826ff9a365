/*
 * Keeps a short-lived list of the friendly repeating attacks around a bot and turns it into a
 * direction to walk. Update both ages the entries and refreshes them from a physics query, so the
 * list goes stale unless it runs every frame. WayOut only reads the list, and so works with the
 * places and sizes noted when each attack was last found.
 */
#include "battle/ai/bots/BotHazards.h"

#include "battle/attack/AttackServer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "core/game/Layers.h"
#include "core/helpers/Vectors.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

namespace Qel {

bool BotHazards::IsHazard(const AttackServer& volume) const {
  if (volume.hitInterval <= 0 || volume.IsNarrow() || !player.IsAllowHitAttack(volume)) return false;
  const Ref<PlayerServer> owner = player.battleServer->GetPlayer(volume.attackParam.ownerObjectId);
  return owner && owner->teamId == player.teamId;
}

// Some strike in pulses, so each is remembered until after the next one.
void BotHazards::Note(const Ref<AttackServer>& volume) {
  constexpr float Memory = 1;
  // The volume is the key: one that is found again refreshes its entry. A second entry would count
  // twice in WayOut.
  auto known = std::ranges::find(hazards, volume, &Hazard::volume);
  if (known == hazards.end()) known = hazards.emplace(known);
  *known = {volume, volume->attackParam.from, volume->attackParam.to, volume->Radius(), Memory};
}

void BotHazards::Update(float deltaTime) {
  constexpr float Sight = 4;
  // Ageing comes before the query, so whatever is found in this frame starts again with the full
  // second.
  std::erase_if(hazards, [&](Hazard& hazard) { return (hazard.secondsLeft -= deltaTime) < 0; });
  std::array<Ref<Collider>, 32> buffer;
  const QueryFilter volumes{LayerMask::Of(Game::LayerBullet), *player.object, Triggers::All};
  for (const Ref<Collider>& collider : Physics::OverlapSphere(player.CenterPosition(), Sight, volumes, buffer)) {
    const Ref<AttackServer> volume = collider->object->Get<AttackServer>();
    if (volume && IsHazard(*volume)) Note(volume);
  }
}

Vec3 BotHazards::WayOut(const Vec3& point, float margin) const {
  Vec3 way;
  for (const Hazard& hazard : hazards) {
    const Vec3 line = ProjectOnPlane(hazard.to - hazard.from, Axis::Up);
    const Vec3 offset = ProjectOnPlane(point - hazard.from, Axis::Up);
    // The nearest point of the line, as a share of its length. With a line of (4, 0, 0) and an
    // offset of (6, 0, 1), 24 / 16 = 1.5 is clamped to 1, so the distance is taken from the far
    // end. A line without length would divide by zero.
    const float share = line == Vec3() ? 0 : Clamp01(glm::dot(offset, line) / SquaredLength(line));
    if (glm::length(offset - line * share) > hazard.radius + margin) continue;
    // One that flies along its line can only be left sideways.
    const Vec3 aside = line == Vec3() ? offset : ProjectOnPlane(offset, Normalized(line));
    // Exactly on the line there is no sideways to take, so the bot walks the way it faces.
    way += aside == Vec3() ? player.GetOwnerRotation() * Axis::Forward : Normalized(aside);
  }
  return Normalized(way);
}

}  // namespace Qel
