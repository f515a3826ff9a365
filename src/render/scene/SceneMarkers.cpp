/*
 * Registers the marker components and shows the references and names that some of them hold to a
 * field visitor. The only one that acts is PostProcessLayerCameraRestore, which looks up its
 * camera itself when it is created, rather than through a field.
 */
#include "render/scene/SceneMarkers.h"

#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {
namespace {

const Registered<ReflectionProbeBoundingBoxChecker, RegisterDistortionObject, SetLightProbeDataToMaterialPropertyBlock,
                 DrawInstancedMesh, SetHalfCommandBuffer, SetHalfCommandBufferManager, FbxCustomAttributeAddComponent,
                 RenderingLayerMaskChange, PostProcessLayerCameraRestore>
    registeredMarkers;

}  // namespace

void SetHalfCommandBuffer::Fields(FieldVisitor& f) { f("camera", camera); }

void FbxCustomAttributeAddComponent::Fields(FieldVisitor& f) { f("componentTypes", componentTypes); }

void RenderingLayerMaskChange::Fields(FieldVisitor& f) {
  f("smr", smr);
  f("mr", mr);
}

void PostProcessLayerCameraRestore::OnCreate() { camera = object->Get<Camera>(); }

}  // namespace Qel
