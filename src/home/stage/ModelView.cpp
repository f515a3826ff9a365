#include "home/stage/ModelView.h"

#include "actor/ActorPlayer.h"
#include "assets/ResourceManager.h"
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/layout/RectTransform.h"
#include "home/stage/HomeActor.h"
#include "online/net/ProtocolEx.h"

namespace Qel {
namespace {

const Registered<ModelView> registered;

// Behind the lobby's camera, on the ground: hair and clothes don't fall below it.
constexpr Vec3 StagePosition{0, 0, -200};
constexpr float StageYaw = 188;  // the sun shines into the face, as on the street
constexpr HomeGangSettings::MenuCamera PosterCamera{{0, 1.2f, 5}, {0, 180, 0}, 1.5f};
// A still pose is drawn until hair and clothes have come to rest.
constexpr int FramesToSettle = 30;

}  // namespace

void ModelView::OnCreate() {
  stage = SceneObject::Create("Model");
  stage->SetPose(StagePosition, FromEuler({0, StageYaw, 0}));
  const AssetRef<Template> original = ResourceManager::I()->GetPreLoadUIPrefab("UI/Home/Components/UICamera3D");
  camera = Instantiate(original, stage)->Get<Camera>();
  camera->isolated = stage;
  camera->SetEnabled(false);  // it draws only when the model has changed
  object->Get<RawImage>()->SetEnabled(false);
  SetCamera(PosterCamera);
}

void ModelView::OnDestroy() { Destroy(stage); }

void ModelView::SetCamera(const HomeGangSettings::MenuCamera& settings) {
  camera->object->SetLocalPose(settings.position, FromEuler(settings.rotation));
  camera->fieldOfView = Degrees(2 * std::atan(settings.size / settings.position.z));
  framesToDraw = FramesToSettle;
}

Task<bool> ModelView::Show(const ::common::Character& character) { return Replace(ProtocolEx::ToBattle(character)); }

Task<bool> ModelView::Replace(Game::Character character) {
  const int show = ++showCount;
  const Ref<ActorPlayer> made = co_await AssembleHomeActor(std::move(character), stage);
  if (!made || show != showCount) {
    if (made) Destroy(made->object);
    co_return false;
  }
  if (actor) Destroy(actor->object);
  actor = made;
  ApplyPose();
  co_return true;
}

void ModelView::SetPose(const ModelPose& newPose) {
  if (newPose == std::exchange(pose, newPose)) return;
  ApplyPose();
}

void ModelView::ApplyPose() {
  if (!actor) return;
  constexpr int LastPoseId = 6;
  actor->object->SetLocalPose({-pose.position.x, pose.position.y, 0}, FromEuler({0, pose.rotationY, 0}));
  actor->object->SetLocalScale(Vec3(pose.scale));
  actor->animator->speed = pose.poseId > 0 ? 0 : 1;
  if (pose.poseId > 0) actor->animator->Play(NameHash("wanted"), 0, float(pose.poseId - 1) / (LastPoseId - 1));
  framesToDraw = FramesToSettle;
}

void ModelView::LateStep() {
  if (!actor || (pose.poseId > 0 && framesToDraw <= 0)) return;
  --framesToDraw;
  FitTarget();
  camera->Render();
}

void ModelView::FitTarget() const {
  const Vec2 shown = object->Get<RectTransform>()->ScreenBounds().Size();
  const Vec2Int size(std::max(1, int(std::lround(shown.x))), std::max(1, int(std::lround(shown.y))));
  if (camera->target && camera->target->Size() == size) return;
  camera->target = MakeAsset<RenderTexture>(TextureDescription{.size = size});
  object->Get<RawImage>()->SetTexture(camera->target);
  object->Get<RawImage>()->SetEnabled(true);
}

}  // namespace Qel
