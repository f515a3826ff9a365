#pragma once

#include <optional>
#include <vector>

#include "battle/protocol/values/TreasureChestKinds.h"
#include "engine/physics/ColliderShape.h"
#include "engine/scene/SceneObject.h"

// The markers that tell the rules where players, gold, chests, enemies and drones appear. Each is a box, given by its
// object's pose and scale. All draws come from Random::Shared.
namespace Qel {

// A random point on the horizontal middle plane of the box that `obb` describes. Without a box, a point above the
// middle of the stage.
Vec3 GetRandomPositionInOBB(const SceneObject* obb);

// What all spawn areas have: the rule for the pose of what appears.
class SpawnArea : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  RigidPose DrawPose() const;

  bool randomPositionSpawning = true;
  bool randomRotationSpawning = true;
};

// How many objects appear.
struct SpawnCount {
  void Fields(FieldVisitor& f);
  // Both ends are included. A maximum below the minimum counts as the minimum.
  int DrawSpawnNum() const;

  int minSpawnNum = 1;
  int maxSpawnNum = 1;
};

// Where a player starts in the trial and the tutorial.
class PlayerSpawnArea : public SpawnArea {
 public:
  // The areas of all scenes, the highest priority first, and shuffled within each priority.
  static std::vector<Ref<PlayerSpawnArea>> FindInSpawnOrder();

  PlayerSpawnArea() { randomRotationSpawning = false; }
  void Fields(FieldVisitor& f) override;

  int priority = 0;
};

// An area whose objects hold gold. All objects of one area hold the same amount.
class GoldSpawnArea : public SpawnArea, public SpawnCount {
 public:
  void Fields(FieldVisitor& f) override;

  // Draws a new amount, rounded down to a multiple of goldValueUnit.
  int CalcGoldValue() const;
  // The area's amount, which the first call draws.
  int GoldValue();

  int goldValueMin = 1000;
  int goldValueMax = 5000;
  int goldValueUnit = 50;

 private:
  std::optional<int> goldValue;
};

// Where piles of gold lie when the battle starts.
class ItemSpawnArea : public GoldSpawnArea {};

// Where treasure chests stand, and what they are like.
class TreasureChestSpawnArea : public GoldSpawnArea {
 public:
  void Fields(FieldVisitor& f) override;

  TreasureChestType tier = TreasureChestType::Truck;
  bool isShowIcon = false;
  bool isShowSign = false;  // the great chest
  int goldDropNum = 4;
  float goldDropForceMin = 2;
  float goldDropForceMax = 4;
  float goldDropNgDegree = 0;  // no gold flies into a sector this wide in front of the chest and behind it
  float unlockTime = 2.5f;
  int maxHp = 1000;
};

// Where enemies and drones appear, and where they guard or patrol.
class EnemySpawnArea : public SpawnArea {
 public:
  struct EnemySpawnInfo : SpawnCount {
    void Fields(FieldVisitor& f);

    int enemyTypeIndex = 0;
    float respawnTime = -1;  // seconds; negative means never
  };

  void Fields(FieldVisitor& f) override;

  std::vector<EnemySpawnInfo> enemySpawnInfos;
  Ref<SceneObject> guardPosition;                // the area itself when it is empty
  std::vector<Ref<SceneObject>> patrolPosition;  // boxes; with two or more, the area's drones patrol
  Ref<SceneObject> actArea;                      // the box that the area's drones return to
};

}  // namespace Qel
