#pragma once

#include <array>
#include <vector>

#include "core/geometry/FrustumPlane.h"
#include "engine/physics/ContactListeners.h"
#include "engine/scene/SceneObject.h"

// Small components with which a developer tries out one feature at a time, in any scene. Nothing calls them.
// DevTools/TestComponents.scene shows most of them (./play --test-components).
namespace Qel {

class AimTarget;
class Camera;
class Collider;
class LineRenderer;
class OutlineController;
class PlayerServer;
class Renderer;
class Text;

// A note that hangs over its object, in letters that can be read on its colour.
class ObjectNote final : public Component {
 public:
  static Color TextColorOn(const Color& background);

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

 private:
  void OnCreate() override;

  std::string text;
  Color color{1, 1, 1, 1};
  float fontSize = 9;
  bool bold = false;
  Vec3 anchorOffset{0, 0.6f, 0};
  Ref<SceneObject> box;
};

// Keeps renderers outlined.
class OutlineFxTest final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  Ref<OutlineController> outlineController;
  std::vector<Ref<Renderer>> outlineRenderer;
  Color outlineColor{1, 0, 0, 1};
  float outlineScale = 1;
};

// Draws a white ball at its object and at all objects below, and their axes: x in red, y in green, z in blue.
class LocalAxisDrawer final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

 private:
  struct Axes {
    Ref<SceneObject> object;
    Ref<SceneObject> ball;
    std::array<Ref<LineRenderer>, 3> lines;
  };

  void OnCreate() override;
  void Gather(SceneObject& part);

  float axisLength = 0.1f;
  std::vector<Axes> transforms;
};

// W, A, S and D move its object, and the mouse turns it.
class PlayerMove final : public Component {
 public:
  void FrameStep() override;
};

// Shows a debugger what a bot of the server has in mind.
class BotInfoViewer final : public Component {
 public:
  void Init(Ref<PlayerServer> bot) { ownerBot = bot; }
  void FrameStep() override;

  bool isLeader = false;
  Ref<PlayerServer> leader;
  Ref<AimTarget> target;

 private:
  Ref<PlayerServer> ownerBot;
};

// Lets the stage be detailed around these points, as if a camera stood there.
class CameraMotionSampleForLOD final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

 private:
  void OnEnable() override;
  void OnDisable() override;

  std::vector<Vec3> points;
  std::vector<Ref<SceneObject>> entities;
};

// Tests a collider against what a region of the screen would see from this object.
class FrustumTester final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  bool frustumHit = false;

 private:
  void OnStart() override;

  Ref<Camera> frustumCamera;  // by default the main one
  float widthRate = 1;
  float heightRate = 0.5f;
  float depthRange = 50;
  Ref<Collider> targetCollider;
  FrustumPlane frustum;
};

// Exercises the texts of counters, which are to cost no allocation from 0 to 100.
class GCTest final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  int num = 0;
  std::string text;
  std::string textPercentage;
};

// Reads its object's rotation as a device's attitude, and shows the angles and the direction that follow from it.
class GyroTest final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  Vec3 rotation;
  Ref<SceneObject> moveTarget;      // is put where the device points
  Ref<SceneObject> rotationTarget;  // is turned by the angles
};

// Tells in a text whether another collider is in this object's trigger.
class InCheck final : public Component, public ITriggerListener {
 public:
  void Fields(FieldVisitor& f) override;
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;

 private:
  Ref<Text> text;
};

}  // namespace Qel
