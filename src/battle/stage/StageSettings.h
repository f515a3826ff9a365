#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;
class Sprite;
class Template;

// What a battle needs to know about one stage besides its scenes: the map, the sounds, the opening, and the places
// where bots find cover. The Stage component of the placement scene holds it.
struct StageSettings : Asset {
  // The map that is shown while the viewed player stands in a MinimapSwitchingArea of this name.
  struct AreaMinimap {
    void Fields(FieldVisitor& f);

    std::string areaName;
    AssetRef<Sprite> sprite;
    bool forceZoom = false;
  };
  // A bus route as timed points, for the map.
  struct BusRunPath {
    void Fields(FieldVisitor& f);

    std::vector<float> elapsedTimes;
    std::vector<Vec3> positions;
  };
  // A name on the large map.
  struct Landmark {
    void Fields(FieldVisitor& f);

    std::string name;  // a key of TextStage
    Vec2 position;     // in the units of the large map, from its centre
  };
  // A place to take cover. A higher score is safer; a score of 0 means that the cell has no such place.
  struct TacticalPosition {
    void Fields(FieldVisitor& f);
    bool operator==(const TacticalPosition&) const = default;

    Vec3 position;
    float angle = 0;  // the yaw that looks out of the cover
    float score = 0;
  };

  static const TacticalPosition invalidPosition;

  StageSettings();
  ~StageSettings() override;
  void Fields(FieldVisitor& f);

  const AssetRef<Sprite>& GetDefaultMinimapSprite() const;
  bool HasTacticalPoint() const { return !tpBaseLayer.empty(); }
  // The point of a grid cell that lies at this height, or invalidPosition.
  TacticalPosition GetTacticalPosition(int indexX, int indexY, float height) const;
  // The safest point at the same height in the cells around `position`, or invalidPosition.
  TacticalPosition GetBestTacticalPosition(const Vec3& position, float range) const;

  AssetRef<Sprite> spriteMap;
  float mapNorthDirection = 0;
  Vec2 mapCenterPositionOffset;  // added to a world position's x and z before it is projected onto the map
  float mapScaleRateByZoomMode = 1;
  std::vector<AreaMinimap> areaMinimaps;
  float size = 0;  // the side of the square that the map and the tactical grid cover

  std::string bgmLoop;
  std::string seAmbient;

  AssetRef<Template> cameraEventPrefabGreeting;
  AssetRef<Template> cameraEventPrefabGreetingLodPositions;
  AssetRef<Template> cameraEventPrefabDestination;
  AssetRef<Template> cameraEventPrefabDestinationLodPositions;
  AssetRef<Template> screenEffectPrefab;
  AssetRef<Template> busrunPrefab;
  std::vector<BusRunPath> busrunPaths;
  std::vector<Landmark> landmarks;

  // The tactical grid is centred on the origin. Cell (x, y) is element x * columns + y of both layers.
  int gridGap = 5;
  std::vector<TacticalPosition> tpBaseLayer;   // the upper point of each cell
  std::vector<TacticalPosition> tpUnderLayer;  // the point below it; the list may be shorter

 private:
  int Columns() const { return gridGap > 0 ? static_cast<int>(size) / gridGap : 0; }
};

}  // namespace Qel
