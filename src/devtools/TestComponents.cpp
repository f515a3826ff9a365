/*
 * Small components for trying out and looking at single features in a developers' scene. Each
 * stands alone and shares no state with the others. Most take their settings from a template
 * through Fields, prepare helper objects or shapes when they are created, enabled or started, and
 * then update from the current pose or input each frame. Those that follow other objects do so in
 * LateStep, and the trigger check reacts to physics events alone.
 */
#include "devtools/TestComponents.h"

#include "battle/ai/bots/PlayerIntelligenceBotControl.h"
#include "battle/player/roles/PlayerServer.h"
#include "core/helpers/Strings.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/Shape.h"
#include "engine/ui/graphics/Text.h"
#include "render/outline/OutlineController.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<ObjectNote, OutlineFxTest, LocalAxisDrawer, PlayerMove, BotInfoViewer, CameraMotionSampleForLOD,
                 FrustumTester, GCTest, GyroTest, InCheck>
    registered;

}  // namespace

Color ObjectNote::TextColorOn(const Color& background) {
  // Compares the plain sum of the channels with half of its maximum of 3 and ignores alpha. Red
  // has a sum of 1 and gets white text; yellow has 2 and gets black.
  const bool isDark = background.r + background.g + background.b < 1.5f;
  return isDark ? Color{1, 1, 1, 1} : Color{0, 0, 0, 1};
}

void ObjectNote::Fields(FieldVisitor& f) {
  f("text", text);
  f("color", color);
  f("fontSize", fontSize);
  f("bold", bold);
  f("anchorOffset", anchorOffset);
}

void ObjectNote::OnCreate() {
  // The text, colors and size are applied once, here, so later changes to those fields do not
  // show. The offset is read again in every LateStep.
  box = Instantiate(BuiltinAssets::I()->LoadNow<Template>("DevTools/Debug/Note.prefab"), object);
  box->GetInChildren<Shape>()->SetColor(color);
  const Ref<Text> line = box->GetInChildren<Text>();
  line->SetText(bold ? fmt::format("<b>{}</b>", text) : text);
  line->SetColor(TextColorOn(color));
  line->SetFontSize(fontSize);
}

void ObjectNote::LateStep() {
  // Taking over the camera's rotation keeps the note parallel to the screen. The offset is in
  // world axes and does not turn with the object.
  box->SetPose(object->Position() + anchorOffset, GameManager::I()->mainCamera->object->Rotation());
}

void OutlineFxTest::Fields(FieldVisitor& f) {
  f("outlineController", outlineController);
  f("outlineRenderer", outlineRenderer);
  f("outlineColor", outlineColor);
  f("outlineScale", outlineScale);
}

void OutlineFxTest::FrameStep() {
  // Added anew in every frame, so changed colors and scales take effect while the scene runs.
  outlineController->AddRenderers(outlineRenderer, outlineColor, outlineScale, /*isBlink=*/false,
                                  /*isUpdateImmediately=*/true);
}

void LocalAxisDrawer::Fields(FieldVisitor& f) { f("axisLength", axisLength); }

void LocalAxisDrawer::OnCreate() {
  constexpr Color AxisColors[] = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}};
  constexpr float BallDiameter = 0.2f;  // of the axes' length
  const AssetRef<Template> ball = BuiltinAssets::I()->LoadNow<Template>("DevTools/Debug/Ball.prefab");
  const AssetRef<Template> line = BuiltinAssets::I()->LoadNow<Template>("DevTools/Debug/Axis.prefab");
  // Must come before the balls and lines are created: they become children of this object and
  // would otherwise get axes of their own.
  Gather(*object);
  for (Axes& axes : transforms) {
    axes.ball = Instantiate(ball, object);
    // Dividing by the world scale cancels what the ball inherits. With an axisLength of 0.5 under
    // a scale of 2, the local scale is 0.05 and the world scale 0.1.
    axes.ball->SetLocalScale(axisLength * BallDiameter / object->WorldScale());
    for (size_t i = 0; i < axes.lines.size(); ++i) {
      axes.lines[i] = Instantiate(line, object)->Get<LineRenderer>();
      axes.lines[i]->color = {{{0, AxisColors[i]}}};
    }
  }
}

void LocalAxisDrawer::Gather(SceneObject& part) {
  // An inactive part hides everything below it, so the whole branch is left out. The list is built
  // once; parts that are added or activated later get no axes.
  if (!part.IsActive()) return;
  transforms.push_back({&part, {}});
  for (SceneObject& child : part.Children()) Gather(child);
}

void LocalAxisDrawer::LateStep() {
  constexpr Vec3 Directions[] = {Axis::Right, Axis::Up, Axis::Forward};
  for (const Axes& axes : transforms) {
    // The part may have been destroyed since it was gathered.
    if (!axes.object) continue;
    const Vec3 origin = axes.object->Position();
    axes.ball->SetPosition(origin);
    for (size_t i = 0; i < axes.lines.size(); ++i) {
      // Uses the rotation without the scale, so the axes keep their length on stretched parts.
      axes.lines[i]->points = {origin, origin + axes.object->Rotation() * Directions[i] * axisLength};
    }
  }
}

void PlayerMove::FrameStep() {
  constexpr float DegreesPerPixel = 0.1f;
  const Ref<Input> input = Input::I();
  // Multiplying on the right turns the object about its own up axis; 50 pixels make 5 degrees. It
  // happens before the move, so the step already follows the new heading.
  object->SetRotation(object->Rotation() * AngleAxis(input->MouseDelta().x * DegreesPerPixel, Axis::Up));
  const auto choose = [&](Key first, Key second) {
    // If both keys are held, the first one wins.
    return input->IsHeld(first) ? 1.0f : input->IsHeld(second) ? -1 : 0;
  };
  // The sign is turned for x, so A gives -1 and D gives +1.
  const Vec3 step(-choose(Key::A, Key::D), 0, choose(Key::W, Key::S));
  // This makes 18 units a second, or 0.3 in a frame of 1/60 second. A diagonal step is not
  // shortened, so it is about 1.4 times as fast.
  object->SetPosition(object->Position() + object->Rotation() * step * (Time::Delta() * 0.3f * 60));
}

void BotInfoViewer::FrameStep() {
  // Without a bot or its control, the last values stay as they are.
  if (!ownerBot || !ownerBot->intelligenceBotControl) return;
  isLeader = ownerBot->intelligenceBotControl->IsLeader();
  leader = ownerBot->intelligenceBotControl->Leader();
  target = ownerBot->attackTarget;
}

void CameraMotionSampleForLOD::Fields(FieldVisitor& f) { f("points", points); }

void CameraMotionSampleForLOD::OnEnable() {
  for (const Vec3& point : points) {
    // One object stands for each point. Changed points take effect at the next enabling.
    entities.push_back(SceneObject::Create("View position"));
    entities.back()->SetPosition(point);
    entities.back()->Add<SceneOptimizationViewPositionProxy>();
  }
}

void CameraMotionSampleForLOD::OnDisable() {
  // The exchange empties the list, so that the next enabling starts with new objects only.
  for (const Ref<SceneObject>& entity : std::exchange(entities, {})) Destroy(entity);
}

void FrustumTester::Fields(FieldVisitor& f) {
  f("frustumCamera", frustumCamera);
  f("widthRate", widthRate);
  f("heightRate", heightRate);
  f("depthRange", depthRange);
  f("targetCollider", targetCollider);
}

void FrustumTester::OnStart() {
  const Camera& camera = frustumCamera ? *frustumCamera : *GameManager::I()->mainCamera;
  // The camera is used once, for the shape. Afterwards the frustum follows this object's pose and
  // ignores changes to the camera or the rates.
  frustum.InitByHeightBaseScreenRate(camera, widthRate, heightRate, depthRange);
}

void FrustumTester::FrameStep() {
  frustum.ApplyTransform(object->Position(), object->Rotation());
  // Tests the collider's bounding box, so a hit can be reported where the box touches and the
  // shape itself does not.
  frustumHit = targetCollider && frustum.Planes().Touches(targetCollider->WorldBounds());
}

void GCTest::Fields(FieldVisitor& f) { f("num", num); }

void GCTest::FrameStep() {
  text = ToStringFast(num);
  textPercentage = ToStringPercentage(num);
}

void GyroTest::Fields(FieldVisitor& f) {
  f("moveTarget", moveTarget);
  f("rotationTarget", rotationTarget);
}

void GyroTest::FrameStep() {
  const Vec3 forward = object->Rotation() * Axis::Forward;
  // The forward direction flattened onto the ground. Its dot product with `forward` is the
  // horizontal length, which the pitch below needs.
  const Vec3 level = Normalized(Vec3(forward.x, 0, forward.z));
  // A forward of (0, 0.6, 0.8) gives atan2(0.6, 0.8), so x becomes about -36.9 degrees: looking up
  // is negative.
  rotation.x = -Degrees(std::atan2(forward.y, glm::dot(forward, level)));
  // Measured from the z axis towards x, so a forward of (1, 0, 0) gives 90 degrees. Roll is not
  // derived, as a direction does not contain it.
  rotation.y = Degrees(std::atan2(forward.x, forward.z));
  // `forward` has length 1, so the target moves on a unit sphere around the world's origin.
  moveTarget->SetPosition(forward);
  rotationTarget->SetRotation(FromEuler(rotation));
}

void InCheck::Fields(FieldVisitor& f) { f("text", text); }

void InCheck::OnTriggerEnter(Collider&) {
  // Enter and exit events are not counted; the text shows whichever came last.
  text->SetText("IN");
  text->SetColor({1, 0, 0, 1});
}

void InCheck::OnTriggerExit(Collider&) {
  text->SetText("OUT");
  text->SetColor({0, 0, 1, 1});
}

}  // namespace Qel
