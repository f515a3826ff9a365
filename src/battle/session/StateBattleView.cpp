// What the battle state does for its viewer: the cameras, the outlines and the cockpit.

#include "assets/ResourceManager.h"
#include "assets/Resources.h"
#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitAudience.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/drones/DroneClient.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/TopPlayerScreen.h"
#include "battle/stage/VictorySquare.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/ui/canvas/Atlas.h"
#include "render/outline/OutlineController.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {

namespace {

// A name that matches no virtual camera is passed over without an error, so callers need not know
// which cameras the loaded scene has.
void SetCameraPriority(std::string_view name, int priority) {
  if (const Ref<VirtualCamera> camera = GameManager::I()->VirtualCameraNamed(name)) camera->SetPriority(priority);
}

}  // namespace

// Builds the view in a fixed order: look points and virtual cameras, then the outlines, then the
// top player camera, and the cockpit last. Each co_await can suspend, so other code may run
// between these steps and find the later members not yet set.
Task<> StateBattle::SetupView() {
  // If it filled up in the fight, that frame would make all texts and icons anew.
  if (const Ref<Atlas> atlas = Atlas::IfCreated()) atlas->StartAfresh();
  const AssetRef<Template> point = co_await Resources::Require<Template>("Camera/LookPoint");
  lookPoint = Instantiate(point);
  lookPointAim = Instantiate(point, lookPoint);
  topPlayerLookPoint = Instantiate(point);
  SetCameraPriority("Home", 0);
  SetCameraPriority("HomeLobby", 0);
  // This ranks Idle above Home and HomeLobby, which have just gone to 0. TearDownView takes it
  // back to 0.
  SetCameraPriority("Idle", 99);
  if (const Ref<VirtualCamera> film = GameManager::I()->VirtualCameraNamed("TopPlayer")) {
    film->follow = film->lookAt = topPlayerLookPoint;
  }

  OutlineRules::I()->Take(BattleParams().common);
  const AssetRef<Template> outlines =
      co_await ResourceManager::I()->GetOrLoadAsset<Template>("Actors/Common/OutlineController", "prefab");
  outlineController = Instantiate(outlines)->Get<OutlineController>();

  topPlayerCamera = GameManager::I()->topPlayerCamera;
  // The look-up may find no texture. The target is then null, and OnConfigChanged keeps the camera
  // off.
  if (topPlayerCamera) topPlayerCamera->target = TopPlayerScreenManager::I()->TryFindTopPlayerScreenRenderTexture();
  AccountManager::AddConfigEventListener(this);
  // Applies the present config once by hand, so the camera doesn't wait for the first change to
  // get its state. It has to follow the assignment of the target, which it tests.
  OnConfigChanged(AccountManager::I()->config);

  switch (regulation.participantType) {
    case ParticipantType::Player: co_await ChangeCockpit<CockpitBattle>(); break;
    case ParticipantType::Audience: co_await ChangeCockpit<CockpitAudience>(); break;
    case ParticipantType::Replay: co_await ChangeCockpit<CockpitReplay>(); break;
  }
}

void StateBattle::SetCockpitVisible(bool visible, UI::DisableFlag reason) {
  if (cockpit) cockpit->SetVisible(visible, reason);
}

void StateBattle::OnConfigChanged(const Config& config) {
  if (topPlayerCamera) {
    // Two conditions must hold: there is a texture to draw into, and the current quality setting
    // allows this extra camera.
    topPlayerCamera->object->SetActive(topPlayerCamera->target &&
                                       config.quality.CurrentSetting().camera.topPlayerCamera);
  }
  // Only a flag is set, so several changes before the cockpit's next update ask for one refresh of
  // the outline.
  if (cockpit) cockpit->isNeedUpdateOutlineNextUpdate = true;
}

// An empty result means that this state names no music: in another rule, up to and including
// GreetingAfter, or when the chosen id is 0. With bgmId 12 and bgmId2 0, delivery mode gives an
// empty result and doesn't fall back to 12.
std::optional<int32_t> StateBattle::ChooseBgmId(const ::GangData::Item&, bool isDeliveryMode) const {
  const auto match = RuleAs<StateBattleTeamSurvival>();
  if (!match || match->TeamProgress() <= TeamSurvivalProgress::GreetingAfter) return std::nullopt;
  const int32_t id = isDeliveryMode ? regulation.bgmId2 : regulation.bgmId;
  return id != 0 ? std::optional(id) : std::nullopt;
}

// Replaces the cockpit by one of the given kind on the same scene object. The old one is disabled
// and disposed of first but destroyed only near the end, because the new one is attached with a
// reference to it.
Task<Ref<Cockpit>> StateBattle::ChangeCockpit(Borrowed<ComponentClass> kind) {
  isChangingCockpit = true;
  // Clears the flag on every way out, also when Setup throws.
  const Finally done([this] { isChangingCockpit = false; });
  const Ref<Cockpit> old = cockpit;
  if (old) {
    old->SetEnabled(false);
    old->Dispose();
  }
  if (!cockpitObject) cockpitObject = SceneObject::Create("Cockpit");
  const Ref<Cockpit> next = &static_cast<Cockpit&>(cockpitObject->Add(*kind));
  next->SetEnabled(false);
  next->Attach(this, old);
  co_await next->Setup();
  // The member changes only after Setup has finished, so SetCockpitVisible and OnConfigChanged
  // never reach a half-built cockpit.
  cockpit = next;
  next->SetEnabled(true);

  // Chests, drones and players that joined before the change are added here, as the new cockpit
  // wasn't there when they appeared.
  for (const Ref<TreasureChestClient>& chest : battleClient->treasureChests) next->AddFloatUI(*chest);
  for (const Ref<DroneClient>& drone : battleClient->drones) next->AddFloatUI(*drone);
  for (const Ref<PlayerClient>& player : battleClient->players) next->AddFloatUI(*player);
  if (rule) next->FollowRuleProgress();
  Destroy(old);
  next->OnCompletedChangeCockpit();
  co_return next;
}

// Takes back what SetupView changed outside this object, such as the camera priority and the
// config listener. Without a battle client it does nothing.
void StateBattle::TearDownView() {
  if (!battleClient) return;
  if (cockpit) cockpit->Dispose();
  SetCameraPriority("Idle", 0);
  if (topPlayerCamera) {
    topPlayerCamera->object->SetActive(false);
    topPlayerCamera->target = nullptr;
  }
  VictorySquareManager::I()->ClearObjects();
  TopPlayerScreenManager::I()->ClearObjects();
  // SetupView registered this state as a listener; left in place, a later config change would
  // still call it after the battle.
  AccountManager::RemoveConfigEventListener(this);
  Gpu::I()->globals.Remove("_ObstacleDitherThreshold");
  SoundManager::I()->StopAllSes();
  SoundManager::I()->targetPosition.reset();
}

}  // namespace Qel
