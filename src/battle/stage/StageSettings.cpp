/*
 * Holds one stage's settings and answers two kinds of question about them: which minimap to start
 * from, and where cover lies near a position. The cover search turns a world position into a grid
 * cell, walks the cells around it, and asks GetTacticalPosition for the point of each cell at the
 * wanted height. Failure is reported as invalidPosition, not as an error.
 */
#include "battle/stage/StageSettings.h"

#include "core/helpers/Collections.h"
#include "engine/assets/Settings.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/Sprite.h"

namespace Qel {
namespace {

const RegisteredSettings<StageSettings> registered;

constexpr float SameFloorHeight = 0.5f;

}  // namespace

// Keeps the default score of 0, so any point with a positive score beats it in
// GetBestTacticalPosition.
const StageSettings::TacticalPosition StageSettings::invalidPosition;

// Defined here because the header only forward-declares Sprite and Template.
StageSettings::StageSettings() = default;
StageSettings::~StageSettings() = default;

const AssetRef<Sprite>& StageSettings::GetDefaultMinimapSprite() const {
  return areaMinimaps.empty() ? spriteMap : areaMinimaps.front().sprite;
}

StageSettings::TacticalPosition StageSettings::GetTacticalPosition(int indexX, int indexY, float height) const {
  // With a size of 100 and a gap of 5 there are 20 columns, so cell (2, 3) is element 43. The
  // caller must keep indexY below the column count, or the index runs into the next row.
  const int index = indexX * Columns() + indexY;
  for (const std::vector<TacticalPosition>* layer : {&tpBaseLayer, &tpUnderLayer}) {
    // The height picks the floor: at height 3, a base point at 6 is passed over and an under point
    // at 2.8 is taken.
    if (Safe(*layer, index) && std::abs(height - (*layer)[index].position.y) < SameFloorHeight) return (*layer)[index];
  }
  return invalidPosition;
}

StageSettings::TacticalPosition StageSettings::GetBestTacticalPosition(const Vec3& position, float range) const {
  TacticalPosition best = invalidPosition;
  const int columns = Columns();
  // Also keeps a gridGap of 0 out of the divisions below.
  if (columns == 0) return best;

  // The extra half gap makes each cell centre on its grid point. With a size of 100 and a gap of
  // 5, coordinates from -2.5 up to 2.5 fall into cell 10.
  const auto cellOf = [&](float coordinate) { return static_cast<int>((coordinate + (size + gridGap) / 2) / gridGap); };
  const int reach = static_cast<int>(range) / gridGap;
  const Vec2Int center{cellOf(position.x), cellOf(position.z)};
  for (int x = std::max(center.x - reach, 0); x < std::min(center.x + reach, columns); ++x) {
    for (int y = std::max(center.y - reach, 0); y < std::min(center.y + reach, columns); ++y) {
      const TacticalPosition candidate = GetTacticalPosition(x, y, position.y);
      // Only a strictly higher score replaces the best, so the first of equal points wins and a
      // cell with a score of 0 is never chosen.
      if (candidate.score > best.score) best = candidate;
    }
  }
  return best;
}

void StageSettings::Fields(FieldVisitor& f) {
  f("spriteMap", spriteMap);
  f("mapNorthDirection", mapNorthDirection);
  f("mapCenterPositionOffset", mapCenterPositionOffset);
  f("mapScaleRateByZoomMode", mapScaleRateByZoomMode);
  f("areaMinimaps", areaMinimaps);
  f("size", size);
  f("bgmLoop", bgmLoop);
  f("seAmbient", seAmbient);
  f("cameraEventPrefabGreeting", cameraEventPrefabGreeting);
  f("cameraEventPrefabGreetingLodPositions", cameraEventPrefabGreetingLodPositions);
  f("cameraEventPrefabDestination", cameraEventPrefabDestination);
  f("cameraEventPrefabDestinationLodPositions", cameraEventPrefabDestinationLodPositions);
  f("screenEffectPrefab", screenEffectPrefab);
  f("busrunPrefab", busrunPrefab);
  f("busrunPaths", busrunPaths);
  f("landmarks", landmarks);
  f("gridGap", gridGap);
  f("tpBaseLayer", tpBaseLayer);
  f("tpUnderLayer", tpUnderLayer);
}

void StageSettings::AreaMinimap::Fields(FieldVisitor& f) {
  f("areaName", areaName);
  f("sprite", sprite);
  f("forceZoom", forceZoom);
}

void StageSettings::BusRunPath::Fields(FieldVisitor& f) {
  f("elapsedTimes", elapsedTimes);
  f("positions", positions);
}

void StageSettings::Landmark::Fields(FieldVisitor& f) {
  f("name", name);
  f("position", position);
}

void StageSettings::TacticalPosition::Fields(FieldVisitor& f) {
  f("position", position);
  f("angle", angle);
  f("score", score);
}

}  // namespace Qel
