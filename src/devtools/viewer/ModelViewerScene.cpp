#include "devtools/viewer/ModelViewerScene.h"

#include "actor/ActorPlayer.h"
#include "actor/events/TimelineEventHandler.h"
#include "assets/ResourceManager.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "engine/ui/events/EventSystem.h"
#include "online/masterdata/CharacterMaster.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "shell/GameManager.h"
#include "ui/framework/widgets/TouchHandler.h"

namespace Qel {
namespace {

using Kind = Game::PartsKind;

constexpr Kind ListedKinds[] = {Kind::Head,    Kind::Top,       Kind::Bottom, Kind::WeaponA,
                                Kind::WeaponB, Kind::Accessory, Kind::Eye};
constexpr float FieldOfView = 45;
constexpr float StandingHeight = 1.5f;  // of the point that the camera circles
constexpr float CrouchingHeight = 0.5f;
constexpr float LeastMeshQuality = 0.1f;
constexpr float TurnDegreesPerPixel = 0.3f;
constexpr float LiftDegreesPerPixel = 0.15f;

const Registered<ModelViewerScene> registered;

const CharacterMaster::Part& PartsOf(Game::CharacterId id, Kind kind) {
  static const CharacterMaster::Part none;
  const CharacterMaster::Character* gang = CharacterMaster::I()->GetCharacter(id);
  return gang ? gang->GetPart(kind) : none;
}

}  // namespace

void ModelViewerScene::EnemyModel::Fields(FieldVisitor& f) {
  f("typeName", typeName);
  f("modelPath", modelPath);
}

void ModelViewerScene::Fields(FieldVisitor& f) {
  f("actorRoot", actorRoot);
  f("enemyModels", enemyModels);
}

void ModelViewerScene::OnStart() {
  screen = ToolPanel::OnScreen();
  const ToolPanel tabs = screen.Row();
  for (const MenuType menu : {MenuType::Actor, MenuType::Animation, MenuType::Face}) {
    tabs.AddButton(std::string(NameOf(menu)), [this, menu] { OnClickMenu(menu); });
    menus.push_back(screen.Column(fmt::format("{} menu", NameOf(menu))));
  }
  BuildActorMenu(menus[0]);
  controls.Build(menus[1]);
  BuildFaceMenu(menus[2]);
  OnClickMenu(MenuType::None);

  TouchHandler::I()->dragCallback = [this](Vec2 drag) { ControlCameraByDrag(drag); };
  TouchHandler::I()->zoomCallback = [this](float zoom) { cameraDistance = std::max(cameraDistance + zoom, 1.0f); };
  ShowActor(CreateCharacter(), Form::Battle).EndWith(this).Ignore();
}

void ModelViewerScene::OnDestroy() {
  if (const Ref<TouchHandler> touches = TouchHandler::IfCreated()) touches->ResetCallbacks();
  Destroy(screen.object);
}

void ModelViewerScene::FrameStep() {
  for (const Touch& touch : Input::I()->Touches()) {
    if (touch.phase == TouchPhase::Began) isDragOnInterface = EventSystem::I()->IsPointerOverInterface(touch.fingerId);
  }
  TouchHandler::I()->Update();
  RefreshCamera();
}

void ModelViewerScene::BuildActorMenu(const ToolPanel& menu) {
  const Ref<Dropdown> actorType = menu.AddDropdown("Type", {"プレイヤー", "敵"});
  const ToolPanel player = menu.Column("Player");
  const ToolPanel enemy = menu.Column("Enemy");
  enemy.object->SetActive(false);
  actorType->onValueChanged.Add(this, [player, enemy](int index) {
    player.object->SetActive(index == 0);
    enemy.object->SetActive(index != 0);
  });

  std::vector<std::string> names;
  for (const Game::CharacterRecord& record : Game::CharacterRoster::Records()) {
    names.push_back(fmt::format("{} {}", static_cast<int>(record.characterId), record.name));
  }
  playerTypeDropdown = player.AddDropdown("Gang", std::exchange(names, {}), [this] { OnChangeCharacterType(); });
  for (const Kind kind : ListedKinds)
    partDropdowns[static_cast<size_t>(kind)] = player.AddDropdown(std::string(NameOf(kind)), {});
  OnChangeCharacterType();
  meshQualitySlider = player.AddSlider("Mesh", LeastMeshQuality, 1, {});
  const Ref<Text> quality = ToolPanel(meshQualitySlider->object->Parent()).AddLabel("");
  meshQualitySlider->onValueChanged.Add(this,
                                        [quality](float value) { quality->SetText(fmt::format("{:.2f}", value)); });
  meshQualitySlider->SetValue(1);
  const ToolPanel builds = player.Row();
  builds.AddButton("Build", [this] { ShowActor(CreateCharacter(), Form::Battle).EndWith(this).Ignore(); });
  builds.AddButton("Build home", [this] { ShowActor(CreateCharacter(), Form::Home).EndWith(this).Ignore(); });
  builds.AddButton("Build dead", [this] { ShowDeadActor(CreateCharacter()).EndWith(this).Ignore(); });

  for (const EnemyModel& model : enemyModels) names.push_back(model.typeName);
  const Ref<Dropdown> enemyType = enemy.AddDropdown("Model", std::move(names));
  enemy.Row().AddButton("Build enemy", [this, enemyType] {
    const Game::Character character{.modelType = Game::CharacterModelType::Unique,
                                    .uniqueModelPath = enemyModels.at(enemyType->Value()).modelPath};
    ShowActor(character, Form::Enemy).EndWith(this).Ignore();
  });
  statistics = menu.Row().AddLabel("");
}

void ModelViewerScene::BuildFaceMenu(const ToolPanel& menu) {
  using enum PlayerStateId;
  const auto add = [this](const ToolPanel& row, std::string_view caption, std::function<void(ActorPlayer&)> act) {
    row.AddButton(std::string(caption), [this, act] {
      if (auto* gang = dynamic_cast<ActorPlayer*>(controls.actor.Get())) act(*gang);
    });
  };
  for (const auto& states : {std::array{Idle, Aim, Dash, KnockBack}, std::array{Stun, GangAction, GangSkill, Walk}}) {
    const ToolPanel row = menu.Row();
    for (const PlayerStateId state : states)
      add(row, NameOf(state), [state](ActorPlayer& gang) { gang.SetFacialState(state); });
  }
  const ToolPanel row = menu.Row();
  add(row, "Home", &ActorPlayer::SetFacialHome);
  add(row, "Speak", [](ActorPlayer& gang) { gang.SetLipSynch("aiueo-aiueo", 2); });
}

void ModelViewerScene::OnClickMenu(MenuType clicked) {
  curMenu = curMenu == clicked ? MenuType::None : clicked;
  for (size_t i = 0; i < menus.size(); ++i) menus[i].object->SetActive(static_cast<MenuType>(i) == curMenu);
}

Game::CharacterId ModelViewerScene::ChosenGang() const {
  return Game::CharacterRoster::Records()[playerTypeDropdown->Value()].characterId;
}

void ModelViewerScene::OnChangeCharacterType() {
  for (const Kind kind : ListedKinds) {
    std::vector<std::string> names;
    for (const CharacterMaster::Part::Data& data : PartsOf(ChosenGang(), kind).datas) {
      names.push_back(GangPartsDataExt::Name(GangPartsDataCatalog::I()->FindBy(
          static_cast<int>(ChosenGang()), static_cast<int>(kind), data.variationId, data.colorId)));
    }
    if (kind == Kind::Accessory) names.insert(names.begin(), "-");
    partDropdowns[static_cast<size_t>(kind)]->SetOptions(std::move(names));
  }
}

Game::Character ModelViewerScene::CreateCharacter() const {
  Game::Character character{.characterId = ChosenGang()};
  for (const Kind kind : ListedKinds) {
    const auto slot = static_cast<size_t>(kind);
    const int index = partDropdowns[slot]->Value() - (kind == Kind::Accessory ? 1 : 0);
    const CharacterMaster::Part::Data* data = PartsOf(character.characterId, kind).GetDataByIndexOrFirst(index);
    if (index < 0 || !data) continue;
    character.partsIds[slot] = data->variationId;
    character.colorIds[slot] = data->colorId;
  }
  return character;
}

Task<> ModelViewerScene::ShowActor(Game::Character character, Form form) {
  const int build = ++buildCount;
  if (controls.actor) Destroy(controls.actor->object);
  controls.Reset(form);
  const Ref<Actor> actor = co_await LoadActor(character, form);
  if (!actor) co_return;
  if (build != buildCount) co_return Destroy(actor->object);  // a newer build has started meanwhile

  controls.actor = actor;
  actor->SetShadowType(Actor::ShadowType::Projector);
  auto* gang = dynamic_cast<ActorPlayer*>(actor.Get());
  if (gang) {
    gang->CheckBlendshapeCount();
    gang->SetFacialState(PlayerStateId::Idle);
  }
  gang&& form == Form::Home ? gang->IdleCenter() : actor->SetTrigger(Actor::hash_trg_state_idle);
  ShowStatistics();
}

Task<> ModelViewerScene::ShowDeadActor(Game::Character character) {
  const Ref<Actor> actor = co_await LoadActor(character, Form::Battle);
  if (deadActor) Destroy(deadActor->object);
  deadActor = actor;
  if (!actor) co_return;
  actor->SetShadowType(Actor::ShadowType::Effect);
  actor->SetTrigger(Actor::hash_trg_state_dead);
}

// Finishes once the model is combined. Returns null if there is no template.
Task<Ref<Actor>> ModelViewerScene::LoadActor(Game::Character character, Form form) {
  std::string path = character.uniqueModelPath;
  if (form != Form::Enemy) {
    co_await ResourceManager::I()->LoadGangResourcesForBattle(character, false);
    path = form == Form::Home ? character.Record()->HomeActorPrefabPath() : character.Record()->BattleActorPrefabPath();
  }
  const AssetRef<Template> model = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  if (!model || !model->Root().Get<Actor>()) {
    Log::Warning("{} is no actor's template", path);
    co_return nullptr;
  }
  const Ref<Actor> actor = Instantiate(model, actorRoot)->Get<Actor>();
  actor->character = character;
  actor->object->Add<TimelineEventHandler>();
  actor->Setup(false);
  const float quality = meshQualitySlider->Value();
  co_await actor->CombineParts({.meshQuality = quality, .blendWeightCount = quality < 1 ? 2 : 4});
  if (actor && actor->animator) actor->animator->applyRootMotion = false;  // keep it in front of the camera
  co_return actor;
}

void ModelViewerScene::ShowStatistics() const {
  const Ref<SkinnedMeshRenderer> renderer = controls.actor->MergedSkinnedMeshRenderer;
  if (!renderer || !renderer->mesh) return statistics->SetText("no mesh");
  const PackedMesh& mesh = *renderer->mesh->Packed();
  statistics->SetText(fmt::format("{} triangles, {} vertices, {} KB, {} materials, {} bones", mesh.IndexCount() / 3,
                                  mesh.VertexCount(), mesh.ByteCount() / 1024, renderer->materials.size(),
                                  renderer->bones.size()));
}

void ModelViewerScene::ControlCameraByDrag(Vec2 drag) {
  if (isDragOnInterface) return;
  actorAngle -= TurnDegreesPerPixel * drag.x;
  actorRoot->SetLocalRotation(FromEuler({0, actorAngle, 0}));
  cameraAngle = std::clamp(cameraAngle + LiftDegreesPerPixel * drag.y, -89.0f, 89.0f);
}

void ModelViewerScene::RefreshCamera() const {
  Camera& camera = *GameManager::I()->mainCamera;
  const Vec3 centre = Axis::Up * (controls.IsCrouching() ? CrouchingHeight : StandingHeight);
  camera.fieldOfView = FieldOfView;
  camera.object->SetPosition(centre - FromEuler({cameraAngle, 180, 0}) * Axis::Forward * cameraDistance);
  camera.object->LookAt(Axis::Up * StandingHeight);
}

}  // namespace Qel
