#include "battle/hud/match/UIBattleMap.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/match/UIBusRouteLine.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/Stage.h"
#include "core/helpers/Vectors.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"

namespace Qel {

namespace {

const Registered<UIBattleMap> registered;

Quat TurnOnMap(const Quat& inWorld) { return FromEuler({0, 0, -ToEuler(inWorld).y}); }

// Ends at the goal, so that a map at rest is not drawn anew.
Vec2 Approach(Vec2 from, Vec2 to, float share) { return glm::distance(from, to) < 0.25f ? to : Lerp(from, to, share); }

}  // namespace

void UIBattleMap::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("mapScaleRoot", mapScaleRoot);
  f("mapRootSmall", mapRootSmall);
  f("mapRootBig", mapRootBig);
  f("mapRotationAxis", mapRotationAxis);
  f("mapMoveAxis", mapMoveAxis);
  f("imageMap", imageMap);
  f("playerIcon", playerIcon);
  f("cameraFrustum", cameraFrustum);
  f("navigationPoint", navigationPoint);
  f("buttonZoom", buttonZoom);
  f("zoomIcons", zoomIcons);
  f("busRouteLine", busRouteLine);
  f("friendIconTemplate", friendIconTemplate);
  f("rivalIconTemplate", rivalIconTemplate);
  f("chestIconTemplate", chestIconTemplate);
  f("bankIconTemplate", bankIconTemplate);
  f("landmarkTemplate", landmarkTemplate);
  f("scaleChangeLerpSpeed", scaleChangeLerpSpeed);
  f("rootStanding", rootStanding);
  f("textTimerMinute", textTimerMinute.text);
  f("textTimerSecond", textTimerSecond.text);
  f("rootTimerHurry", rootTimerHurry);
  f("textTeamNum", textTeamNum.text);
  f("textTeamNumMax", textTeamNumMax.text);
}

void UIBattleMap::OnCreate() {
  buttonZoom->onClick.Add(this, [this] { wantsZoom = IsLarge() ? wantsZoom : !wantsZoom; });
  switchingAreas = FindObjectsOfType<MinimapSwitchingArea>();
  const Ref<Stage> marker = FindObjectOfType<Stage>();
  if (!marker || !marker->stageSettings || marker->stageSettings->size <= 0) return;
  stage = marker->stageSettings;
  mapRotationAxis->SetLocalRotation(FromEuler({0, 0, stage->mapNorthDirection}));
  AddLandmarks();
}

void UIBattleMap::FrameStep() {
  if (!IsShown()) return;
  ShowStanding();
  const Ref<PlayerShared> viewed = ViewedPlayer();
  mapScaleRoot->object->SetActive(stage && viewed);
  if (!stage || !viewed) return;
  StepFrame(viewed->object->Position());
  ShowViewer(*viewed);
  ShowPlayers(*viewed);
  ShowChests();
  navigationPoint->SetActive(pin.has_value());
  if (pin) PlaceIcon(*navigationPoint, *pin, true);
  if (busrun) ShowBuses();
}

void UIBattleMap::ShowStanding() {
  constexpr int32_t HurrySeconds = 30;
  const Ref<StateBattleTeamSurvival> rule = Rule();
  rootStanding->SetActive(rule && !IsLarge());
  if (!rule) return;
  const int32_t seconds = Ceil(rule->timeOfRobberyPhase.Value().value);
  textTimerMinute.Set(seconds / 60, "00");
  textTimerSecond.Set(seconds % 60, "00");
  rootTimerHurry->SetActive(seconds <= HurrySeconds);
  textTeamNum.Set(rule->alivePlayerCount.Value().value);
  textTeamNumMax.Set(rule->totalPlayerCount.Value().value, "/0");
}

// --- The window ---

void UIBattleMap::MoveInto(RectTransform& frame) const {
  const Vec2 size = mapScaleRoot->Size() * mapScaleRoot->object->WorldScale().x / frame.object->WorldScale().x;
  const Vec3 position = mapScaleRoot->object->Position();
  mapScaleRoot->object->SetParent(frame.object, Keep::LocalPose);
  mapScaleRoot->SetSize(size);
  mapScaleRoot->object->SetPosition(position);
}

const StageSettings::AreaMinimap* UIBattleMap::CurrentAreaMinimap(const Vec3& position) {
  if (stage->areaMinimaps.empty()) return nullptr;
  for (const Ref<MinimapSwitchingArea>& area : switchingAreas) {
    const Ref<Collider> trigger = area ? area->object->Get<Collider>() : nullptr;
    if (!trigger || !IsDistanceLess(trigger->ClosestPoint(position), position, 0.1f)) {
      std::erase(stayingAreas, area);
    } else if (std::ranges::count(stayingAreas, area) == 0) {
      stayingAreas.push_back(area);
    }
  }
  for (const StageSettings::AreaMinimap& map : stage->areaMinimaps) {
    if (!stayingAreas.empty() && map.areaName == stayingAreas.back()->areaName) return &map;
  }
  return &stage->areaMinimaps.front();
}

void UIBattleMap::StepFrame(const Vec3& viewedPosition) {
  const StageSettings::AreaMinimap* area = CurrentAreaMinimap(viewedPosition);
  imageMap->SetSprite(area ? area->sprite : stage->spriteMap);
  isZoom = !IsLarge() && (wantsZoom || (area && area->forceZoom));
  zoomIcons[0]->SetActive(!IsLarge() && !wantsZoom);
  zoomIcons[1]->SetActive(!IsLarge() && wantsZoom);

  const float share = ShareOfStep(scaleChangeLerpSpeed, Time::Delta());
  mapScaleRoot->SetAnchoredPosition(Approach(mapScaleRoot->AnchoredPosition(), {}, share));
  mapScaleRoot->SetSizeDelta(Approach(mapScaleRoot->SizeDelta(), {}, share));

  const Vec2 wanted =
      IsLarge() ? mapRootBig->Size() : mapRootSmall->Size() * (isZoom ? stage->mapScaleRateByZoomMode : 1);
  pictureSize = IsLarge() || pictureSize == 0 ? wanted.x : Approach(Vec2(pictureSize), Vec2(wanted.x), share).x;
  RectTransform::Of(*imageMap->object).SetSize(Vec2(pictureSize));
  const Vec2 shift = isZoom ? -Project(viewedPosition) : Vec2();
  mapMoveAxis->SetLocalPosition({Approach(Vec2(mapMoveAxis->LocalPosition()), shift, share), 0});
}

void UIBattleMap::ShowViewer(const PlayerShared& viewed) const {
  const Vec3 position(Project(viewed.object->Position()), 0);
  playerIcon->SetActive(!IsLarge());
  cameraFrustum->SetActive(!IsLarge());
  playerIcon->SetLocalPose(position, TurnOnMap(viewed.object->Rotation()));
  cameraFrustum->SetLocalPose(position, TurnOnMap(battle->cockpit->camera->object->Rotation()));
}

// --- The bus ride ---

void UIBattleMap::ShowBusrun(BusrunController& run) {
  if (!stage) return;
  busrun = &run;
  MoveInto(*mapRootBig);
  pictureSize = mapRootBig->Size().x;
  busRouteLine->object->SetActive(true);
  landmarkTemplate->object->Parent()->SetActive(true);

  const int routeCount = std::min(run.RouteCount(), int(stage->busrunPaths.size()));
  for (int route = int(busRouteLine->RouteCount()); route < routeCount; ++route) {
    std::vector<Vec2> path;
    for (const Vec3& point : stage->busrunPaths[size_t(route)].positions) path.push_back(Project(point));
    busRouteLine->AddRoute(std::move(path), route == run.ViewedRouteIndex(), FaceOnRoute(route), Upright());
  }
}

void UIBattleMap::HideBusrun() {
  if (!std::exchange(busrun, nullptr)) return;
  MoveInto(*mapRootSmall);
  busRouteLine->object->SetActive(false);
  landmarkTemplate->object->Parent()->SetActive(false);
}

// That of the viewed player, or else of the first team mate who rides there.
std::string UIBattleMap::FaceOnRoute(int routeIndex) const {
  const Ref<PlayerShared> viewed = ViewedPlayer();
  if (!viewed) return {};
  const auto& players = battle->battleClient->players;
  const auto mate = std::ranges::find_if(players, [&](const Ref<PlayerClient>& player) {
    return player && !player->IsEnemy() && player->teamId == viewed->teamId && player->busRouteIndex == routeIndex;
  });
  if (mate == players.end()) return {};
  const PlayerShared& rider = viewed->busRouteIndex == routeIndex ? *viewed : **mate;
  const Game::CharacterRecord* gang = rider.userData.characterCustomData->Record();
  return gang ? gang->FaceIconImagePath() : "";
}

void UIBattleMap::ShowBuses() const {
  for (int route = 0; route < int(busRouteLine->RouteCount()); ++route) {
    busRouteLine->SetProgress(size_t(route), busrun->Progress(route), busrun->PassengerCount(route));
  }
}

}  // namespace Qel
