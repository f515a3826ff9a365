/*
 * Draws where, how many and how much to spawn, using the shared random generator. An area gives
 * either its object's own pose or a random one within the object's scaled box, while counts and
 * gold values come from ranges in the fields. Types that build on others visit the inherited
 * fields first and then their own.
 */
#include "battle/stage/SpawnAreas.h"

#include "core/helpers/Collections.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<PlayerSpawnArea, ItemSpawnArea, TreasureChestSpawnArea, EnemySpawnArea> registered;

}  // namespace

// The world scale is the full size of the box, so a scale of 10 by 4 gives up to 5 and 2 either
// way along its turned axes. Height is that of the box's centre. Without a box, a fixed region
// around the origin is used.
Vec3 GetRandomPositionInOBB(const SceneObject* obb) {
  Random& random = Random::Shared();
  if (!obb) return {random.Range(-50.0f, 50.0f), random.Range(2.0f, 10.0f), random.Range(-50.0f, 50.0f)};
  const Vec3 half = obb->WorldScale() / 2.0f;
  return obb->Position() + obb->Rotation() * Vec3{random.Range(-half.x, half.x), 0, random.Range(-half.z, half.z)};
}

RigidPose SpawnArea::DrawPose() const {
  return {randomPositionSpawning ? GetRandomPositionInOBB(object.Get()) : object->Position(),
          randomRotationSpawning ? AngleAxis(Random::Shared().Range(0.0f, 360.0f), Axis::Up) : object->Rotation()};
}

// The upper end of the range is left out, hence the + 1: 2 and 4 give 2, 3 or 4. A maximum below
// the minimum counts as the minimum.
int SpawnCount::DrawSpawnNum() const {
  return Random::Shared().Range(minSpawnNum, std::max(minSpawnNum, maxSpawnNum) + 1);
}

// Highest priority first. The stable sort keeps the shuffled order among equals, so areas of the
// same priority take random turns.
std::vector<Ref<PlayerSpawnArea>> PlayerSpawnArea::FindInSpawnOrder() {
  std::vector<Ref<PlayerSpawnArea>> areas = FindObjectsOfType<PlayerSpawnArea>();
  Shuffle(areas);
  std::ranges::stable_sort(areas, std::greater(), [](const Ref<PlayerSpawnArea>& area) { return area->priority; });
  return areas;
}

int GoldSpawnArea::CalcGoldValue() const {
  const int value = Floor(Random::Shared().Range(static_cast<float>(goldValueMin), static_cast<float>(goldValueMax)));
  // Whole division rounds down to a multiple of the unit: 157 with a unit of 50 becomes 150.
  return goldValueUnit > 0 ? value / goldValueUnit * goldValueUnit : value;
}

// Drawn on the first call and then kept, so later changes to the range have no effect on it.
int GoldSpawnArea::GoldValue() {
  if (!goldValue) goldValue = CalcGoldValue();
  return *goldValue;
}

void SpawnArea::Fields(FieldVisitor& f) {
  f("randomPositionSpawning", randomPositionSpawning);
  f("randomRotationSpawning", randomRotationSpawning);
}

void SpawnCount::Fields(FieldVisitor& f) {
  f("minSpawnNum", minSpawnNum);
  f("maxSpawnNum", maxSpawnNum);
}

void PlayerSpawnArea::Fields(FieldVisitor& f) {
  SpawnArea::Fields(f);
  f("priority", priority);
}

void GoldSpawnArea::Fields(FieldVisitor& f) {
  SpawnArea::Fields(f);
  SpawnCount::Fields(f);
  f("goldValueMin", goldValueMin);
  f("goldValueMax", goldValueMax);
  f("goldValueUnit", goldValueUnit);
}

void TreasureChestSpawnArea::Fields(FieldVisitor& f) {
  GoldSpawnArea::Fields(f);
  f("tier", tier);
  f("isShowIcon", isShowIcon);
  f("isShowSign", isShowSign);
  f("goldDropNum", goldDropNum);
  f("goldDropForceMin", goldDropForceMin);
  f("goldDropForceMax", goldDropForceMax);
  f("goldDropNgDegree", goldDropNgDegree);
  f("unlockTime", unlockTime);
  f("maxHp", maxHp);
}

void EnemySpawnArea::EnemySpawnInfo::Fields(FieldVisitor& f) {
  SpawnCount::Fields(f);
  f("enemyTypeIndex", enemyTypeIndex);
  f("respawnTime", respawnTime);
}

void EnemySpawnArea::Fields(FieldVisitor& f) {
  SpawnArea::Fields(f);
  f("enemySpawnInfos", enemySpawnInfos);
  f("guardPosition", guardPosition);
  f("patrolPosition", patrolPosition);
  f("actArea", actArea);
}

}  // namespace Qel
