/*
 * Shows the stage map in a small or a large frame, with the match clock and the head count.
 * OnCreate finds the stage settings and the switching areas. In each frame the areas where players
 * stand are noted first, since they choose the picture and may force the zoom; these set the
 * picture's size, and the size gives the points per metre with which Project turns world positions
 * into map positions. SetState moves the map between the frames, and the following frames ease it
 * into place.
 */
#include "battle/hud/match/UIBattleMap.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/match/UIBusRouteLine.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/Stage.h"
#include "core/helpers/FrameBlend.h"
#include "core/helpers/Vectors.h"
#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"
#include "shell/settings/AccountManager.h"

namespace Qel {

namespace {

const Registered<UIBattleMap> registered;

// Ends at the goal, so that a map at rest is not drawn anew.
Vec2 Approach(Vec2 from, Vec2 to, float share) { return glm::distance(from, to) < 0.25f ? to : Lerp(from, to, share); }

float LongerSide(Vec2 size) { return std::max(size.x, size.y); }

// A position counts as inside if the trigger's closest point is less than 0.1 away, so one just
// outside the edge counts too. An area without a collider contains nothing.
bool IsInside(const MinimapSwitchingArea& area, const Vec3& position) {
  const Ref<Collider> trigger = area.object->Get<Collider>();
  return trigger && IsDistanceLess(trigger->ClosestPoint(position), position, 0.1f);
}

}  // namespace

// Solves for the share along each segment at which the two lines meet; both must lie from 0 to 1.
// For (0,0)-(4,0) and (2,-1)-(2,1) the area is 8 and both shares are 4 / 8, which gives (2,0).
// Parallel segments have no result, even if they overlap.
std::optional<Vec2> UIBattleMap::LineSegmentsIntersection(Vec2 p1, Vec2 p2, Vec2 p3, Vec2 p4) {
  const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
  const float area = cross(p2 - p1, p4 - p3);
  if (ApproximatelyZero(area)) return std::nullopt;
  const float first = cross(p3 - p1, p4 - p3) / area;
  const float second = cross(p3 - p1, p2 - p1) / area;
  if (first != Clamp01(first) || second != Clamp01(second)) return std::nullopt;
  return Lerp(p1, p2, first);
}

void UIBattleMap::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("mapScaleRoot", mapScaleRoot);
  f("mapRootSmall", mapRootSmall);
  f("mapRootBig", mapRootBig);
  f("maskMapTransform", maskMapTransform);
  f("mapRotationAxis", mapRotationAxis);
  f("mapMoveAxis", mapMoveAxis);
  f("imageMapBase", imageMapBase);
  f("colorMapBaseMini", colorMapBaseMini);
  f("colorMapBaseEntire", colorMapBaseEntire);
  f("imageMap", imageMap);
  f("imagePlayerIcon", imagePlayerIcon);
  f("imageCameraFrustum", imageCameraFrustum);
  f("imageNavigationPoint", imageNavigationPoint);
  f("buttonNavigationPointClear", buttonNavigationPointClear);
  f("buttonZoom", buttonZoom);
  f("zoomIcons", zoomIcons);
  f("busRouteLine", busRouteLine);
  f("objectTeamMemberIconDefaultItem", objectTeamMemberIconDefaultItem);
  f("objectOtherTeamPlayerIconDefaultItem", objectOtherTeamPlayerIconDefaultItem);
  f("objectTreasureChestIconDefaultItem", objectTreasureChestIconDefaultItem);
  f("objectBankIconDefaultItem", objectBankIconDefaultItem);
  f("objectBankIconBusborneItem", objectBankIconBusborneItem);
  f("textLandmarkDefaultItem", textLandmarkDefaultItem);
  f("scaleChangeLerpSpeed", scaleChangeLerpSpeed);
  f("rootTeamNum", rootTeamNum);
  f("teamNumRootSmall", teamNumRootSmall);
  f("teamNumRootBig", teamNumRootBig);
  f("textTimerMinute", textTimerMinute.text);
  f("textTimerSecond", textTimerSecond.text);
  f("rootTimerHurry", rootTimerHurry);
  f("textTeamNum", textTeamNum.text);
  f("textTeamNumMax", textTeamNumMax.text);
}

void UIBattleMap::OnCreate() {
  buttonZoom->onClick.Add(this, &UIBattleMap::OnPointerDownMap);
  buttonNavigationPointClear->onClick.Add(this, [this] {
    pin.reset();
    onChangeNavigationPoint(std::nullopt);
  });
  Screen::I()->reshaped.Add(this, &UIBattleMap::OnOrientationChanged);
  // The event tells only of later changes, so the first scale is set by hand.
  OnOrientationChanged();

  switchingAreas = FindObjectsOfType<MinimapSwitchingArea>();
  const Ref<Stage> marker = FindObjectOfType<Stage>();
  // The size is a divisor in UpdateMapSize, so it must be above zero. Without a usable stage the
  // map stays hidden, but the clock and the head count still run.
  if (!marker || !marker->stageSettings || marker->stageSettings->size <= 0) return;
  stage = marker->stageSettings;
  // Starts at the goal of the fixed direction, so that such a map doesn't turn at the beginning.
  mapAngle = stage->mapNorthDirection;
  mapRotationAxis->SetLocalRotation(FromEuler({0, 0, mapAngle}));
  AddLandmarks();
}

void UIBattleMap::OnOrientationChanged() const {
  mapRootBig->object->SetLocalScale(Vec3(Screen::I()->Orientation() == ScreenOrientation::Portrait ? 1 : 2.0f / 3));
}

void UIBattleMap::OnPointerDownMap() {
  const Ref<PlayerShared> viewed = ViewedPlayer();
  // The large map always shows the entire stage, so there the range can't be switched.
  if (IsLarge() || (viewed && viewed->GetState() == PlayerStateId::Invisible)) return;
  rangeType = rangeType == RangeType::Entire ? RangeType::AroundTarget : RangeType::Entire;
}

void UIBattleMap::FrameStep() {
  if (!IsShown()) return;
  // Comes before the test for a map, because it needs neither a stage nor a viewed player.
  UpdateTeamSurvival();
  const Ref<PlayerShared> viewed = ViewedPlayer();
  const bool hasMap = stage && viewed && state != State::Hide;
  mapScaleRoot->object->SetActive(hasMap);
  if (!hasMap) return;

  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    // The viewed player may be another object with the same id as one in the list; its own
    // position is the one that counts.
    UpdateStayingAreas(player->GetObjectId() == viewed->GetObjectId() ? *viewed : *player);
  }
  UpdateWindow(*viewed);
  UpdateViewer(*viewed);
  UpdatePlayerIcons(*viewed);
  UpdateTreasureChestIcons();
}

// --- The clock and the head count ---

void UIBattleMap::UpdateTeamSurvival() {
  const Ref<StateBattleTeamSurvival> rule = Rule();
  rootTeamNum->SetActive(rule && isTeamSurvival);
  if (!rule) return;
  if (rule->TeamProgress() == TeamSurvivalProgress::PlayingEscapePhase) {
    ApplyTimeOfEscapePhase();
  } else {
    ApplyTimeOfMainPhase(rule->timeOfRobberyPhase.Value().value);
  }
  textTeamNum.Set(rule->alivePlayerCount.Value().value);
  textTeamNumMax.Set(rule->totalPlayerCount.Value().value, "/0");
}

void UIBattleMap::ApplyTimeOfMainPhase(float seconds) {
  constexpr int32_t HurrySeconds = 30;
  // Rounded up, so 90.2 seconds show as 01:31, and 00:00 appears only when the time is up.
  const int32_t whole = Ceil(seconds);
  textTimerMinute.Set(whole / 60, "00");
  textTimerSecond.Set(whole % 60, "00");
  rootTimerHurry->SetActive(whole <= HurrySeconds);
}

void UIBattleMap::ApplyTimeOfEscapePhase() {
  for (NumberText* part : {&textTimerMinute, &textTimerSecond}) {
    // The text no longer holds the remembered number, so that is forgotten along with it.
    part->shown.reset();
    part->text->SetText("--");
  }
}

// --- The window ---

// The map keeps its place on the screen, and slides into its new frame from there.
void UIBattleMap::SetState(State next) {
  // Hide only changes the state: the map keeps its frame, and FrameStep switches it off.
  if (std::exchange(state, next) == next || next == State::Hide) return;
  const RectTransform& frame = IsLarge() ? *mapRootBig : *mapRootSmall;
  // Converts the size to the new frame's scale: 300 at a world scale of 1 becomes 450 in a frame
  // scaled to 2/3, which covers the same width on the screen.
  const Vec2 size = mapScaleRoot->Size() * mapScaleRoot->object->WorldScale().x / frame.object->WorldScale().x;
  // Read before the change of parent, which keeps the local pose and so would move the map on the
  // screen.
  const Vec3 position = mapScaleRoot->object->Position();
  mapScaleRoot->object->SetParent(frame.object, Keep::LocalPose);
  mapScaleRoot->SetSize(size);
  mapScaleRoot->object->SetPosition(position);
  textLandmarkDefaultItem->object->Parent()->SetActive(IsLarge());
  rootTeamNum->SetParent(IsLarge() ? teamNumRootBig : teamNumRootSmall, Keep::LocalPose);
}

// The mask's size delta is its difference from the frame it stretches over: a frame of 300 and a
// delta of -20 give 280. So the final size is known while the map is still sliding.
Vec2 UIBattleMap::PictureSizeIn(const RectTransform& frame) const {
  return frame.Size() + maskMapTransform->SizeDelta();
}

// The height is dropped. With no offset and 2 points per metre, a position of x 30 and z 10 lands
// on (60,20).
Vec2 UIBattleMap::Project(const Vec3& position) const {
  return (ToVector2XZ(position) + (stage ? stage->mapCenterPositionOffset : Vec2())) * positioningRatePointPerMeter;
}

void UIBattleMap::UpdateMapSize() {
  RectTransform& picture = imageMap->Rectangle();
  const Vec2 small = PictureSizeIn(*mapRootSmall) * (isZoom ? stage->mapScaleRateByZoomMode : 1);
  // The large picture takes its size at once, while the small one eases towards its zoomed or
  // plain size.
  picture.SetSize(IsLarge() ? PictureSizeIn(*mapRootBig)
                            : Approach(picture.Size(), small, FrameBlend(scaleChangeLerpSpeed)));
  // Follows the present size, not the goal, so positions fit the picture during the zoom too: 1000
  // points for a stage of 500 metres make 2 per metre.
  positioningRatePointPerMeter = LongerSide(picture.Size()) / stage->size;
}

void UIBattleMap::UpdateMapRotation() {
  constexpr float SnapDegrees = 0.1f;
  isFixedMapDirection = IsLarge() || AccountManager::I()->config.ui.mapFixedDirection;
  const float goal = isFixedMapDirection ? stage->mapNorthDirection : YawOf(battle->cockpit->camera->object->Forward());
  if (mapAngle == goal) return;
  const float left = DeltaAngle(mapAngle, goal);
  // Easing alone would only creep towards the goal. Taking its exact value within a tenth of a
  // degree lets the test above end the turning.
  mapAngle = std::abs(left) < SnapDegrees ? goal : mapAngle + left * FrameBlend(scaleChangeLerpSpeed);
  mapRotationAxis->SetLocalRotation(FromEuler({0, 0, mapAngle}));
}

void UIBattleMap::UpdateWindow(const PlayerShared& viewed) {
  const StageSettings::AreaMinimap* area = CurrentAreaMinimap();
  imageMap->SetSprite(area ? area->sprite : stage->spriteMap);
  // An area can force the zoom even when the player has chosen the entire map, but not in the
  // large frame.
  isZoom = !IsLarge() && (rangeType == RangeType::AroundTarget || (area && area->forceZoom));
  // The icons must be in the order of the RangeType values; the large map shows none.
  for (size_t i = 0; i < zoomIcons.size(); ++i) zoomIcons[i]->SetActive(!IsLarge() && i == size_t(rangeType));
  // Needs the zoom chosen above, and must come before Project is used below, which reads the new
  // points per metre.
  UpdateMapSize();
  UpdateMapRotation();

  const float share = FrameBlend(scaleChangeLerpSpeed);
  // SetState left the map where it was on the screen, as an offset from its new frame. Easing both
  // values to zero makes it fill that frame.
  mapScaleRoot->SetAnchoredPosition(Approach(mapScaleRoot->AnchoredPosition(), {}, share));
  mapScaleRoot->SetSizeDelta(Approach(mapScaleRoot->SizeDelta(), {}, share));
  const Color& tint = IsLarge() ? colorMapBaseEntire : colorMapBaseMini;
  // The exact comparison works because Approach ends on the goal itself. From then on the tint is
  // set outright instead of blended.
  const bool hasArrived = mapScaleRoot->SizeDelta() == Vec2();
  imageMapBase->SetColor(hasArrived ? tint : Lerp(imageMapBase->GetColor(), tint, share));
  // The map moves against the viewer: one who stands at (60,20) shifts it by (-60,-20), which
  // brings that point to the centre.
  const Vec2 shift = IsCentredOnViewer() ? -Project(viewed.object->Position()) : Vec2();
  mapMoveAxis->SetLocalPosition({Approach(Vec2(mapMoveAxis->LocalPosition()), shift, share), 0});
}

// --- Areas ---

void UIBattleMap::UpdateStayingAreas(const PlayerShared& player) {
  // Tests each area in each frame, so Enter and Exit are called repeatedly and must bear that.
  // Exit is called only when the player is in no trigger of that name; stepping from one part of
  // an area to another doesn't leave it.
  for (const Ref<MinimapSwitchingArea>& area : switchingAreas) {
    if (!area) continue;
    // One area may consist of several triggers.
    const bool isInside = std::ranges::any_of(switchingAreas, [&](const Ref<MinimapSwitchingArea>& part) {
      return part && part->areaName == area->areaName && IsInside(*part, player.GetOwnerPosition());
    });
    isInside ? OnPlayerEnterMinimapSwitchingArea(player.GetObjectId(), area->areaName)
             : OnPlayerExitMinimapSwitchingArea(player.GetObjectId(), area->areaName);
  }
}

void UIBattleMap::OnPlayerEnterMinimapSwitchingArea(int32_t objectId, const std::string& areaName) {
  PlayerStayingArea stay{areaName, objectId};
  // A repeated call must not move the area to the front, or the order of entry would be lost.
  if (std::ranges::count(playerStayingAreas, stay) > 0) return;
  // The newest goes first, so CurrentAreaMinimap finds the area entered last. When the player
  // leaves it, an earlier one that still holds him applies again.
  playerStayingAreas.insert(playerStayingAreas.begin(), std::move(stay));
}

void UIBattleMap::OnPlayerExitMinimapSwitchingArea(int32_t objectId, const std::string& areaName) {
  std::erase(playerStayingAreas, PlayerStayingArea{areaName, objectId});
}

// The first entry is the default for a player in no area, or in one without a map of its own. Null
// means that the stage has no area maps, and UpdateWindow then takes the stage's own picture.
const StageSettings::AreaMinimap* UIBattleMap::CurrentAreaMinimap() const {
  if (!stage || stage->areaMinimaps.empty()) return nullptr;
  const Ref<PlayerShared> viewed = ViewedPlayer();
  const auto stay = std::ranges::find(playerStayingAreas, ObjectIdOf(viewed), &PlayerStayingArea::playerObjectId);
  if (stay == playerStayingAreas.end()) return &stage->areaMinimaps.front();
  const auto map = std::ranges::find(stage->areaMinimaps, stay->areaName, &StageSettings::AreaMinimap::areaName);
  return map == stage->areaMinimaps.end() ? &stage->areaMinimaps.front() : &*map;
}

// --- The bus ride ---

void UIBattleMap::SetBusrunMainPath(int pathIndex, std::span<const Vec3> path, const std::string& imagePath) const {
  // The line is laid out for the large frame, whatever size the map has now: 900 points for a
  // stage of 450 metres give 2. Without a stage it gets a scale of 1 and no offset.
  const float scale = stage ? LongerSide(PictureSizeIn(*mapRootBig)) / stage->size : 1;
  busRouteLine->SetOwnerRotationTransform(mapRotationAxis);
  busRouteLine->AddMainPathLines(pathIndex, path, scale, stage ? stage->mapCenterPositionOffset : Vec2(), imagePath);
}

void UIBattleMap::SetBusrunSubPath(int pathIndex, std::span<const Vec3> path, const std::string& imagePath) const {
  // No scale or offset goes with it; the main path's call is the one that hands those to the line.
  busRouteLine->AddSubPathLines(pathIndex, path, imagePath);
}

void UIBattleMap::SetVisibleBusrunPath(bool visible) {
  isBusrunPathVisible = visible;
  busRouteLine->SetVisible(visible);
}

void UIBattleMap::SetBusrunIconRotation(float angle) const { busRouteLine->AdjustIconRotation(angle); }

void UIBattleMap::SetBusrunMainProgressRate(float rate, int32_t passengers) const {
  busRouteLine->SetMainProgress(rate, passengers);
}

void UIBattleMap::SetBusrunSubProgressRate(int pathIndex, float rate, int32_t passengers) const {
  busRouteLine->SetSubProgress(pathIndex, rate, passengers);
}

}  // namespace Qel
