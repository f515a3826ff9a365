/*
 * Loads what the start of a match shows and plays its camera flights. Preload comes first and
 * waits for the blocks and the card pictures; PlayFlights shows the greeting and then the
 * destination; EndFlights clears up. The objects made on the way stay in one list until EndFlights
 * destroys them, so the places to be kept detailed last that long. If there is a bus run, its
 * boarding and landing events widen and restore the level of detail.
 */
#include "battle/rules/team/MatchOpening.h"

#include "assets/ResourceManager.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/stage/StageSettings.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/gpu/GlDevice.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Combine.h"
#include "engine/ui/graphics/Sprite.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "shell/GameManager.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {

namespace {

// Read from the template itself, so nothing has to be put into the scene for it. A flight that is
// missing or has no director counts as 0.
float DurationOf(const AssetRef<Template>& flight) {
  const Ref<PlayableDirector> director = flight ? flight->Root().Get<PlayableDirector>() : nullptr;
  return director ? float(director->Duration()) : 0;
}

const auto& StreamingQuality() { return AccountManager::I()->config.quality.CurrentSetting().stageLod; }

// As the buses start, most players come near at once, and each would load the pictures of its cards in that frame.
Task<> LoadCardPictures() {
  std::vector<Task<AssetRef<Sprite>>> loads;
  for (const ::BulletData::Item* card : BulletDataCatalog::I()->List())
    loads.push_back(
        ResourceManager::I()->GetOrLoadAsset<Sprite>(BulletDataExt::ImagePath(*card, /*isSmall=*/false), "png"));
  co_await Try(All(std::move(loads)));  // a card without its picture shows the dummy
}

}  // namespace

float MatchOpening::FlightTime(const StageSettings* stage) {
  return stage ? DurationOf(stage->cameraEventPrefabGreeting) + DurationOf(stage->cameraEventPrefabDestination) : 0;
}

MatchOpening::MatchOpening(AssetRef<StageSettings> stage, Ref<BusrunController> busrun)
    : stage(std::move(stage)), busrun(busrun) {}

MatchOpening::~MatchOpening() = default;

Task<> MatchOpening::Preload(Vec3 greetingPosition) {
  // Held until PlayFlights lets it go.
  rendererMemory = ReserveRendererMemory();
  const Task<> pictures = LoadCardPictures();
  co_await PreloadBlocks(greetingPosition);
  co_await pictures;
}

Task<> MatchOpening::PreloadBlocks(Vec3 greetingPosition) {
  const Ref<SceneOptimizationRuntime> streaming = SceneOptimizationRuntime::Current();
  if (!streaming || !stage) co_return;
  KeepDetailed(greetingPosition);
  if (StreamingQuality().greetingCameraPreloading && stage->cameraEventPrefabGreetingLodPositions) {
    objects.push_back(Instantiate(stage->cameraEventPrefabGreetingLodPositions));
  }
  if (StreamingQuality().destinationCameraPreloading && stage->cameraEventPrefabDestinationLodPositions) {
    objects.push_back(Instantiate(stage->cameraEventPrefabDestinationLodPositions));
  }
  // Must be added before the run starts, since StartRun raises onBoarding there and then.
  if (busrun) busrun->onBoarding.Add(this, &MatchOpening::WidenDetailForTheRide);
  // Gives the streaming two frames with the new positions before it is asked whether it still has
  // work. Frames go by during the wait, so the reference is tested again on each pass.
  co_await NextFrame(2);
  while (streaming && streaming->IsDirty()) co_await NextFrame();
}

void MatchOpening::KeepDetailed(const Vec3& position) {
  const Ref<SceneObject> view = objects.emplace_back(SceneObject::Create("OpeningViewPosition"));
  view->SetPosition(position);
  view->Add<SceneOptimizationViewPositionProxy>();
}

void MatchOpening::PlayFlights() {
  rendererMemory.reset();
  if (!stage) return;
  // There is only a position if the viewed player already has a route.
  if (const std::optional<Vec3> start = busrun ? busrun->ViewedBusStartPosition() : std::nullopt) KeepDetailed(*start);
  // The second flight is started by the end of the first, or at once if there is no greeting.
  Show(stage->cameraEventPrefabGreeting, [this] { Show(stage->cameraEventPrefabDestination, [] {}); });
}

void MatchOpening::Show(const AssetRef<Template>& flight, std::function<void()> then) {
  if (!flight) return then();
  const Ref<SceneObject> shown = objects.emplace_back(Instantiate(flight));
  shown->SetActive(true);
  GameManager::I()->cameraBrain->Cut();
  const Ref<PlayableDirectorController> director = shown->Get<PlayableDirectorController>();
  // Nothing would report the end of such a flight, so the next one must not wait for it.
  if (!director) return then();
  director->onFinishCallbackOnce.Add(this, std::move(then));
}

void MatchOpening::EndFlights() {
  if (objects.empty()) return;
  // The list is emptied before the first object goes, so nothing that this sets off can change it
  // during the loop.
  for (const Ref<SceneObject>& object : std::exchange(objects, {})) DestroyNow(object);
  // A blend from so far away would pass through the houses.
  GameManager::I()->cameraBrain->Cut();
}

// A bus is fast, so its riders get the details from further away.
void MatchOpening::WidenDetailForTheRide() {
  const Ref<SceneOptimizationRuntime> streaming = SceneOptimizationRuntime::Current();
  const float modifier = StreamingQuality().busRunLodThresholdModifier;
  // A modifier of 0 or less switches the widening off.
  if (!streaming || modifier <= 0) return;
  // Kept for the landing: a scale of 2 with a modifier of 1.5 gives 3 during the ride and 2 again
  // afterwards.
  const float scale = streaming->detailUpDistanceScale;
  streaming->ChangeThresholds(scale * modifier, streaming->detailDownDistanceOffset);
  busrun->onLanding.Add(this, [streaming, scale] {
    if (streaming) streaming->ChangeThresholds(scale, streaming->detailDownDistanceOffset);
  });
}

}  // namespace Qel
