#pragma once

#include "character/PartsPhotoStudioSettings.h"
#include "engine/scene/SceneObject.h"

// Helpers for the part models in the photo studio. They copy a material before they change it.
namespace Qel::StudioModels {

// Poses the model as in the first frame of `clip`.
void Pose(SceneObject& model, AssetRef<AnimationClip> clip);
// RemoveOutline and SetSkinBlend change the materials that are named after the model's own part kind.
void RemoveOutline(SceneObject& model);
void SetSkinBlend(SceneObject& model, const PartsPhotoStudioSettings::SkinBlendSetting& setting);
// A material named "replace_hd" becomes that of the head among the models, and so on. Empty ones are skipped. Throws
// std::runtime_error for a renderer with more materials than sub-meshes.
void ReplaceMaterial(std::span<const Ref<SceneObject>> models);
// Returns the bounds of all active meshes below `root`, in their current pose.
Bounds ShownBounds(const SceneObject& root);

}  // namespace Qel::StudioModels
