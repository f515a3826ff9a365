/*
 * Shows a gang or enemy model in the scene, with menus to build it, to drive its animation and
 * face, and to read its mesh size. A build starts with BeginBuild, which removes the old model and
 * hands out a number, goes on through LoadModel, and ends in ShowModel, which drops a result whose
 * number is out of date. The dead model is kept apart in deadModel and takes no number. Touch
 * callbacks turn the model's root and store the camera's angle and distance, from which FrameStep
 * places the camera.
 */
#include "devtools/viewer/ModelViewerScene.h"

#include "actor/ActorLOD.h"
#include "actor/ActorPlayer.h"
#include "actor/events/TimelineEventHandler.h"
#include "assets/ResourceManager.h"
#include "battle/ai/EnemySettings.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "engine/animation/Animator.h"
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

// The order of the dropdowns on the menu. partDropdowns and a character's ids are indexed by the
// kind's own value and not by the position here.
constexpr Kind ListedKinds[] = {Kind::Head,    Kind::Top,       Kind::Bottom, Kind::WeaponA,
                                Kind::WeaponB, Kind::Accessory, Kind::Eye};
constexpr float FieldOfView = 45;
constexpr float StandingHeight = 1.5f;  // of the point that the camera circles
constexpr float CrouchingHeight = 0.5f;
constexpr float LeastMeshQuality = 0.1f;
constexpr float TurnDegreesPerPixel = 0.1f;
constexpr float LiftDegreesPerPixel = 0.05f;
constexpr Color OpenTabColor{1, 1, 1, 1};
constexpr Color ClosedTabColor{0.5f, 0.5f, 0.5f, 1};

const Registered<ModelViewerScene> registered;

// An unknown gang gives a static default part, so the returned reference stays valid in that case
// too.
const CharacterMaster::Part& PartsOf(Game::CharacterId id, Kind kind) {
  static const CharacterMaster::Part none;
  const CharacterMaster::Character* gang = CharacterMaster::I()->GetCharacter(id);
  return gang ? gang->GetPart(kind) : none;
}

}  // namespace

void ModelViewerScene::Fields(FieldVisitor& f) { f("actorRoot", actorRoot); }

void ModelViewerScene::OnStart() {
  screen = ToolPanel::OnScreen();
  const ToolPanel tabRow = screen.Row();
  // RefreshMenuContent casts a position in `menus` back to a MenuType, and the calls below use
  // fixed positions, so this order must match the enum's values.
  for (const MenuType menu : {MenuType::Actor, MenuType::Animation, MenuType::Effect, MenuType::System}) {
    tabs.push_back(tabRow.AddButton(std::string(NameOf(menu)), [this, menu] { OnClickMenu(menu); }));
    menus.push_back(screen.Column(fmt::format("{} menu", NameOf(menu))));
  }
  BuildActorMenu(menus[0]);
  controls.Build(menus[1]);
  BuildEffectMenu(menus[2]);
  statistics = menus[3].Row().AddLabel("");
  RefreshMenuContent();

  TouchHandler::I()->dragCallback = [this](Vec2 drag) { ControlCameraByDrag(drag); };
  TouchHandler::I()->zoomCallback = [this](float zoom) { ControlCameraByZoom(zoom); };
  LoadPlayerActor(CreateCharacter(), Form::Battle).EndWith(this).Ignore();
}

void ModelViewerScene::OnDestroy() {
  // The callbacks hold `this`, so they must not outlive the scene.
  if (const Ref<TouchHandler> touches = TouchHandler::IfCreated()) touches->ResetCallbacks();
  Destroy(screen.object);
}

void ModelViewerScene::FrameStep() {
  // Where a finger came down decides for the whole drag, so one that starts on a slider does not
  // turn the model after leaving it. The drag callback reads the flag, so the test comes before
  // TouchHandler's Update.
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
  playerTypeDropdown = player.AddDropdown("Gang", std::move(names), [this] { OnChangeCharacterType(); });
  for (const Kind kind : ListedKinds)
    partDropdowns[static_cast<size_t>(kind)] = player.AddDropdown(std::string(NameOf(kind)), {});
  // Fills the part dropdowns, which were just made without options, for the gang that is chosen at
  // the start.
  OnChangeCharacterType();
  meshQualitySlider = player.AddSlider("Mesh", LeastMeshQuality, 1, {});
  const Ref<Text> quality = ToolPanel(meshQualitySlider->object->Parent()).AddLabel("");
  meshQualitySlider->onValueChanged.Add(this,
                                        [quality](float value) { quality->SetText(fmt::format("{:.2f}", value)); });
  // Set after the callback is added, so that the label gets its first text, "1.00".
  meshQualitySlider->SetValue(1);
  const ToolPanel builds = player.Row();
  builds.AddButton("Build", [this] { LoadPlayerActor(CreateCharacter(), Form::Battle).EndWith(this).Ignore(); });
  builds.AddButton("Build home", [this] { LoadPlayerActor(CreateCharacter(), Form::Home).EndWith(this).Ignore(); });
  builds.AddButton("Build dead", [this] { LoadDeadPlayerActor(CreateCharacter()).EndWith(this).Ignore(); });

  BuildEnemyPanel(enemy);
}

void ModelViewerScene::BuildEnemyPanel(const ToolPanel& panel) {
  std::vector<std::string> names;
  for (const EnemySettings::Enemy& enemy : EnemySettings::Current().enemyType) {
    names.push_back(fmt::format("{} {}", names.size(), enemy.typeName));
  }
  // The position in this list is passed on as the enemy's id, so the ids have to count up from 0
  // in the same order.
  const Ref<Dropdown> enemyType = panel.AddDropdown("Model", std::move(names));
  panel.Row().AddButton("Build enemy",
                        [this, enemyType] { LoadEnemyActor(enemyType->Value()).EndWith(this).Ignore(); });
}

// The expressions and the lip sync.
void ModelViewerScene::BuildEffectMenu(const ToolPanel& menu) {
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
  // A click on the open tab closes it.
  curMenu = curMenu == clicked ? MenuType::None : clicked;
  RefreshMenuContent();
}

void ModelViewerScene::RefreshMenuContent() const {
  for (size_t i = 0; i < menus.size(); ++i) {
    const bool isOpen = static_cast<MenuType>(i) == curMenu;
    menus[i].object->SetActive(isOpen);
    tabs[i]->object->Get<Graphic>()->SetColor(isOpen ? OpenTabColor : ClosedTabColor);
  }
}

// The dropdown was filled from Records() in order, so its value is an index into them.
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
    // An accessory is optional. The extra entry shifts the others by one, which CreateCharacter
    // takes off again.
    if (kind == Kind::Accessory) names.insert(names.begin(), "-");
    partDropdowns[static_cast<size_t>(kind)]->SetOptions(std::move(names));
  }
}

Game::Character ModelViewerScene::CreateCharacter() const {
  Game::Character character{.characterId = ChosenGang()};
  for (const Kind kind : ListedKinds) {
    const auto slot = static_cast<size_t>(kind);
    // For accessories, entry 0 gives -1 and leaves the ids at their defaults, while entry 1 gives
    // 0, the first accessory. Other kinds use the entry as it is, so the options must keep the
    // order of `datas`.
    const int index = partDropdowns[slot]->Value() - (kind == Kind::Accessory ? 1 : 0);
    const CharacterMaster::Part::Data* data = PartsOf(character.characterId, kind).GetDataByIndexOrFirst(index);
    if (index < 0 || !data) continue;
    character.partsIds[slot] = data->variationId;
    character.colorIds[slot] = data->colorId;
  }
  return character;
}

// The old model goes before the new one is loaded, so the controls have no actor in the meantime.
// The number lets ShowModel recognise the latest request.
int ModelViewerScene::BeginBuild(Form form) {
  Destroy(std::exchange(model, nullptr));
  controls.actor = nullptr;
  controls.ResetAnimationUI(form);
  return ++buildCount;
}

Task<> ModelViewerScene::LoadPlayerActor(Game::Character character, Form form) {
  const int build = BeginBuild(form);
  const bool isLoaded =
      co_await ResourceManager::I()->LoadGangResourcesForBattle(character, /*includeGangSkillCameraPrefab=*/false);
  // A home model is still tried when the battle resources fail to load; a battle model is given
  // up.
  if (!isLoaded && form == Form::Battle) co_return;
  const Ref<SceneObject> loaded = co_await LoadModel(character, form);
  ShowModel(loaded, form, build);
}

Task<> ModelViewerScene::LoadEnemyActor(int enemyId) {
  const int build = BeginBuild(Form::Enemy);
  const EnemySettings::Enemy& enemy = EnemySettings::Current().GetEnemyById(enemyId);
  const Game::Character character{.modelType = enemy.modelType,
                                  .characterId = static_cast<Game::CharacterId>(enemy.modelId),
                                  .uniqueModelPath = enemy.modelPath};
  co_await EnemySettings::Current().LoadResources(enemyId);
  const Ref<SceneObject> loaded = co_await LoadModel(character, Form::Enemy);
  ShowModel(loaded, Form::Enemy, build);
}

// BeginBuild is not called, so the current model and its controls stay as they are. The old body
// is replaced only after the load, and it is removed even if the load gave nothing.
Task<> ModelViewerScene::LoadDeadPlayerActor(Game::Character character) {
  co_await ResourceManager::I()->LoadGangResourcesForBattle(character, /*includeGangSkillCameraPrefab=*/false);
  const Ref<SceneObject> loaded = co_await LoadModel(character, Form::Battle);
  Destroy(std::exchange(deadModel, loaded));
  const Ref<Actor> actor = loaded ? loaded->Get<Actor>() : nullptr;
  if (!actor) co_return;
  actor->SetShadowType(Actor::ShadowType::Effect);
  actor->SetTrigger(Actor::hash_trg_state_dead);
}

Task<Ref<SceneObject>> ModelViewerScene::LoadModel(Game::Character character, Form form) {
  std::string path = character.uniqueModelPath;
  // A combined model takes its path from the gang's record, where the form chooses between two;
  // other types bring their own path.
  if (character.modelType == Game::CharacterModelType::Combined) {
    path = form == Form::Home ? character.Record()->HomeActorPrefabPath() : character.Record()->BattleActorPrefabPath();
  }
  const AssetRef<Template> original = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  if (!original) co_return nullptr;
  const Ref<SceneObject> instance = Instantiate(original, actorRoot);
  const Ref<Actor> actor = instance->Get<Actor>();
  if (!actor) co_return instance;

  actor->character = character;
  instance->Add<TimelineEventHandler>();
  actor->Setup(false);
  // The slider counts for battle models alone. A quality of 0.5 asks for 2 bone weights to a
  // vertex, while the full quality of 1 asks for 4.
  const float quality = form == Form::Battle ? meshQualitySlider->Value() : 1;
  co_await actor->CombineParts({.meshQuality = quality, .blendWeightCount = quality < 1 ? 2 : 4});
  // The model may have been destroyed during the wait, so both references are tested again.
  if (actor && actor->animator) actor->animator->applyRootMotion = false;  // keep it in front of the camera
  if (instance) SecondaryMotion::Of(*instance).SetGround(actorRoot->Position().y);
  co_return instance;
}

void ModelViewerScene::ShowModel(Ref<SceneObject> next, Form form, int build) {
  // If build 3 began while build 2 was loading, 2 arrives here with buildCount at 3 and is
  // destroyed. Without this a slow load would take the place of the newer model.
  if (build != buildCount) return Destroy(next);
  model = next;
  controls.actor = model ? model->Get<Actor>() : nullptr;
  // Runs before the return below, so a model without an actor still replaces the text of the last
  // one.
  ShowStatistics();
  if (!controls.actor) return;

  controls.actor->SetShadowType(Actor::ShadowType::Projector);
  auto* gang = dynamic_cast<ActorPlayer*>(controls.actor.Get());
  if (gang) {
    gang->CheckBlendshapeCount();
    gang->SetFacialState(PlayerStateId::Idle);
  }
  if (gang && form == Form::Home) return gang->IdleCenter();
  controls.actor->SetTrigger(Actor::hash_trg_state_idle);
}

void ModelViewerScene::ShowStatistics() const {
  const Ref<SkinnedMeshRenderer> renderer = controls.actor ? controls.actor->MergedSkinnedMeshRenderer : nullptr;
  if (!renderer || !renderer->mesh) return statistics->SetText("no skinned mesh");
  const PackedMesh& mesh = *renderer->mesh->Packed();
  statistics->SetText(fmt::format("{} triangles, {} vertices, {} KB, {} materials, {} bones", mesh.IndexCount() / 3,
                                  mesh.VertexCount(), mesh.ByteCount() / 1024, renderer->materials.size(),
                                  renderer->bones.size()));
}

void ModelViewerScene::ControlCameraByDrag(Vec2 drag) {
  if (isDragOnInterface) return;
  // A drag of 100 pixels across turns the model, not the camera, by 10 degrees; 100 pixels along
  // the other axis tilt the camera by 5. The limit of 89 keeps the camera off the vertical, where
  // LookAt would have no clear up direction.
  actorAngle -= TurnDegreesPerPixel * drag.x;
  actorRoot->SetLocalRotation(FromEuler({0, actorAngle, 0}));
  cameraAngle = std::clamp(cameraAngle + LiftDegreesPerPixel * drag.y, -89.0f, 89.0f);
}

// A positive zoom moves the camera away, and the distance never falls below 1.
void ModelViewerScene::ControlCameraByZoom(float zoom) { cameraDistance = std::max(cameraDistance + zoom, 1.0f); }

void ModelViewerScene::RefreshCamera() const {
  Camera& camera = *GameManager::I()->mainCamera;
  const Vec3 centre = Axis::Up * (controls.IsCrouching() ? CrouchingHeight : StandingHeight);
  camera.fieldOfView = FieldOfView;
  // The half turn puts the camera on the forward side: at angle 0 and distance 3, the turned axis
  // points backwards, and subtracting it gives the centre plus 3 forward.
  camera.object->SetPosition(centre - FromEuler({cameraAngle, 180, 0}) * Axis::Forward * cameraDistance);
  camera.object->LookAt(Axis::Up * StandingHeight);
}

}  // namespace Qel
