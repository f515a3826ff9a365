#pragma once

#include <string>
#include <vector>

#include "core/Singleton.h"

// Components that scenes may carry for the tools that author them. None changes the picture.

namespace Qel {

class Camera;
class MeshRenderer;
class SkinnedMeshRenderer;

// Marks a place whose reflection bounds an artist wants to check.
class ReflectionProbeBoundingBoxChecker : public Component {};

// Marks an object that distorts what lies behind it.
class RegisterDistortionObject : public Component {};

// Marks an object that takes its ambient light from its place.
class SetLightProbeDataToMaterialPropertyBlock : public Component {};

// Marks an object that is drawn as an instance.
class DrawInstancedMesh : public Component {};

// Names the camera whose effects may be drawn at half the size.
class SetHalfCommandBuffer : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Camera> camera;
};

// Marks a scene that has a SetHalfCommandBuffer.
class SetHalfCommandBufferManager : public Singleton<SetHalfCommandBufferManager> {};

// The names of the components that a model's file has asked for.
class FbxCustomAttributeAddComponent : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::vector<std::string> componentTypes;
};

// Names the renderers whose rendering layers a tool edits.
class RenderingLayerMaskChange : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SkinnedMeshRenderer> smr;
  Ref<MeshRenderer> mr;
};

// Remembers the camera on its object.
class PostProcessLayerCameraRestore : public Component {
 public:
  Ref<Camera> camera;

 private:
  void OnCreate() override;
};

}  // namespace Qel
