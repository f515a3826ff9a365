#pragma once

#include <map>

#include "battle/hud/match/MatchView.h"
#include "battle/stage/StageSettings.h"

namespace Qel {

class BusrunController;
class Button;
class MinimapSwitchingArea;
class PlayerClient;
class RectTransform;
class UIBattleMapFriendIcon;
class UIBattleMapOtherTeamPlayerIcon;
class UIBusRouteLine;

// The map of a battle, with the match's clock and head count beside it. It is small and in the corner, where a tap
// zooms it in on the viewed player. During the bus ride it is large, and shows the buses and the landmarks.
class UIBattleMap final : public MatchView {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Makes the map large until HideBusrun.
  void ShowBusrun(BusrunController& run);
  void HideBusrun();
  // A team mate's pin, or none.
  void SetMapPin(std::optional<Vec3> position) { pin = position; }

 private:
  void OnCreate() override;
  bool IsLarge() const { return bool(busrun); }
  void MoveInto(RectTransform& frame) const;
  void ShowStanding();
  // Null for a stage with one picture.
  const StageSettings::AreaMinimap* CurrentAreaMinimap(const Vec3& position);
  void StepFrame(const Vec3& viewedPosition);
  void ShowViewer(const PlayerShared& viewed) const;
  void ShowBuses() const;
  std::string FaceOnRoute(int routeIndex) const;

  // --- UIBattleMapIcons.cpp ---
  Vec2 Project(const Vec3& position) const;
  Quat Upright() const;
  Ref<SceneObject> AddIcon(SceneObject& original) const;
  // While the map is zoomed, a pinned icon stays at the window's edge.
  void PlaceIcon(SceneObject& icon, const Vec3& position, bool isPinned) const;
  void AddLandmarks() const;
  void ShowPlayers(const PlayerShared& viewed);
  void ShowFriend(PlayerClient& player);
  void ShowRival(PlayerClient& player);
  void ShowChests();

  Ref<RectTransform> mapScaleRoot;  // moves between the next two
  Ref<RectTransform> mapRootSmall;
  Ref<RectTransform> mapRootBig;
  Ref<SceneObject> mapRotationAxis;
  Ref<SceneObject> mapMoveAxis;
  Ref<SpriteImage> imageMap;
  Ref<SceneObject> playerIcon;
  Ref<SceneObject> cameraFrustum;
  Ref<SceneObject> navigationPoint;
  Ref<Button> buttonZoom;
  std::array<Ref<SceneObject>, 2> zoomIcons;  // shown while it is zoomed out, and in
  Ref<UIBusRouteLine> busRouteLine;
  // The copies of these templates lie beside them.
  Ref<SceneObject> friendIconTemplate;
  Ref<SceneObject> rivalIconTemplate;
  Ref<SceneObject> chestIconTemplate;
  Ref<SceneObject> bankIconTemplate;
  Ref<Text> landmarkTemplate;
  float scaleChangeLerpSpeed = 0.2f;  // the share of the way that a sixtieth of a second covers

  Ref<SceneObject> rootStanding;
  NumberText textTimerMinute;
  NumberText textTimerSecond;
  Ref<SceneObject> rootTimerHurry;
  NumberText textTeamNum;
  NumberText textTeamNumMax;

  AssetRef<StageSettings> stage;
  Ref<BusrunController> busrun;
  std::optional<Vec3> pin;
  bool wantsZoom = false;
  bool isZoom = false;
  float pictureSize = 0;
  std::vector<Ref<MinimapSwitchingArea>> switchingAreas;
  std::vector<Ref<MinimapSwitchingArea>> stayingAreas;  // the newest last
  // By object id.
  std::map<int32_t, Ref<UIBattleMapFriendIcon>> friendIcons;
  std::map<int32_t, Ref<UIBattleMapOtherTeamPlayerIcon>> rivalIcons;
  std::map<int32_t, Ref<SceneObject>> chestIcons;
};

}  // namespace Qel
