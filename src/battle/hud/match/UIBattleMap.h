#pragma once

#include <map>
#include <span>

#include "battle/hud/match/MatchView.h"
#include "battle/stage/StageSettings.h"
#include "engine/object/Event.h"

namespace Qel {

class Button;
class Graphic;
class MinimapSwitchingArea;
class PlayerClient;
class RectTransform;
class UIBattleMapFriendIcon;
class UIBattleMapOtherTeamPlayerIcon;
class UIBusRouteLine;

// The map of a battle, with the match's clock and head count beside it. It is small and in the corner, where a tap
// zooms it in on the viewed player. During the bus ride it is large, and shows the buses and the landmarks. It points
// to the stage's north, unless the player's settings let the small map turn with the camera, around the viewed player.
class UIBattleMap final : public MatchView {
 public:
  enum class State { Hide, Mini, Large };
  enum class RangeType { AroundTarget, Entire };

  // Where the segments p1-p2 and p3-p4 cross. Parallel ones never do.
  static std::optional<Vec2> LineSegmentsIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4);

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  State GetState() const { return state; }
  void SetState(State next);
  bool IsZoom() const { return isZoom; }
  // Shows the clock and the head count.
  void SetEnableTeamSurvival(bool enable) { isTeamSurvival = enable; }
  // A team mate's pin, or none.
  void SetMapPinIcon(std::optional<Vec3> position) { pin = position; }
  // In the units of the map as it is now, from its centre.
  Vec2 Project(const Vec3& position) const;

  // --- The bus ride: see UIBusRouteLine ---
  void SetBusrunMainPath(int pathIndex, std::span<const Vec3> path, const std::string& imagePath) const;
  void SetBusrunSubPath(int pathIndex, std::span<const Vec3> path, const std::string& imagePath) const;
  // The routes take the place of the viewed player and its team.
  void SetVisibleBusrunPath(bool visible);
  void SetBusrunIconRotation(float angle) const;
  void SetBusrunMainProgressRate(float rate, int32_t passengers) const;
  void SetBusrunSubProgressRate(int pathIndex, float rate, int32_t passengers) const;

  // --- Areas with a picture of their own. The map notices the stage's areas by itself. ---
  void OnPlayerEnterMinimapSwitchingArea(int32_t objectId, const std::string& areaName);
  void OnPlayerExitMinimapSwitchingArea(int32_t objectId, const std::string& areaName);
  // That of the area which the viewed player has entered last, or else the first. Null for a stage with one picture.
  const StageSettings::AreaMinimap* CurrentAreaMinimap() const;

  // The viewer has changed the pin. The map offers only to take it away.
  Event<std::optional<Vec3>> onChangeNavigationPoint;

 private:
  struct PlayerStayingArea {
    bool operator==(const PlayerStayingArea&) const = default;

    std::string areaName;
    int32_t playerObjectId = 0;
  };

  void OnCreate() override;
  void OnPointerDownMap();
  void OnOrientationChanged() const;
  bool IsLarge() const { return state == State::Large; }
  bool IsCentredOnViewer() const { return isZoom || !isFixedMapDirection; }
  void UpdateTeamSurvival();
  void ApplyTimeOfMainPhase(float seconds);
  void ApplyTimeOfEscapePhase();
  void UpdateStayingAreas(const PlayerShared& player);
  Vec2 PictureSizeIn(const RectTransform& frame) const;
  void UpdateMapSize();
  void UpdateMapRotation();
  void UpdateWindow(const PlayerShared& viewed);

  // --- UIBattleMapPlaces.cpp ---
  Quat Upright() const;
  Ref<SceneObject> AddIcon(SceneObject& original) const;
  void PlaceIcon(SceneObject& icon, const Vec3& position) const;
  // While the map is zoomed or turns, this one stays at the window's edge.
  void PlaceIconInDrawArea(SceneObject& icon, const Vec3& position) const;
  void AddLandmarks() const;
  void UpdateViewer(const PlayerShared& viewed) const;
  void UpdatePlayerIcons(const PlayerShared& viewed);
  void ShowFriend(PlayerClient& player);
  void ShowOtherTeamPlayer(PlayerClient& player);
  void UpdateTreasureChestIcons();

  Ref<RectTransform> mapScaleRoot;  // moves between the next two
  Ref<RectTransform> mapRootSmall;
  Ref<RectTransform> mapRootBig;
  Ref<RectTransform> maskMapTransform;  // the window
  Ref<SceneObject> mapRotationAxis;
  Ref<SceneObject> mapMoveAxis;
  Ref<Graphic> imageMapBase;
  Color colorMapBaseMini;
  Color colorMapBaseEntire;
  Ref<SpriteImage> imageMap;
  Ref<SceneObject> imagePlayerIcon;
  Ref<SceneObject> imageCameraFrustum;
  Ref<SceneObject> imageNavigationPoint;
  Ref<Button> buttonNavigationPointClear;
  Ref<Button> buttonZoom;
  std::array<Ref<SceneObject>, 2> zoomIcons;  // by RangeType
  Ref<UIBusRouteLine> busRouteLine;
  // The copies of these templates lie beside them, so each kind has its layer.
  Ref<SceneObject> objectTeamMemberIconDefaultItem;
  Ref<SceneObject> objectOtherTeamPlayerIconDefaultItem;
  Ref<SceneObject> objectTreasureChestIconDefaultItem;
  Ref<SceneObject> objectBankIconDefaultItem;
  Ref<SceneObject> objectBankIconBusborneItem;  // for the large map
  Ref<Text> textLandmarkDefaultItem;
  float scaleChangeLerpSpeed = 0.2f;  // the share of the way that a sixtieth of a second covers

  Ref<SceneObject> rootTeamNum;  // moves between the next two, with the map
  Ref<SceneObject> teamNumRootSmall;
  Ref<SceneObject> teamNumRootBig;
  NumberText textTimerMinute;
  NumberText textTimerSecond;
  Ref<SceneObject> rootTimerHurry;
  NumberText textTeamNum;
  NumberText textTeamNumMax;

  AssetRef<StageSettings> stage;  // empty for a stage without a map
  State state = State::Mini;
  RangeType rangeType = RangeType::Entire;
  bool isZoom = false;
  bool isFixedMapDirection = true;
  float mapAngle = 0;  // in degrees, counterclockwise
  bool isTeamSurvival = false;
  bool isBusrunPathVisible = false;
  float positioningRatePointPerMeter = 1;
  std::optional<Vec3> pin;
  std::vector<Ref<MinimapSwitchingArea>> switchingAreas;
  std::vector<PlayerStayingArea> playerStayingAreas;  // the newest first
  // By object id.
  std::map<int32_t, Ref<UIBattleMapFriendIcon>> friendIcons;
  std::map<int32_t, Ref<UIBattleMapOtherTeamPlayerIcon>> otherTeamPlayerIcons;
  std::map<int32_t, Ref<SceneObject>> treasureChestIcons;
  std::map<int32_t, Ref<SceneObject>> busborneBankIcons;
};

}  // namespace Qel
