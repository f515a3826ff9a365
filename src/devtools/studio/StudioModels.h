#pragma once

#include "character/PartsPhotoStudioSettings.h"
#include "engine/scene/SceneObject.h"

// What the photo studio does to the part models that it has placed. They get materials of their own for it.
namespace Qel::StudioModels {

// Gives it the first frame of `clip`.
void Pose(SceneObject& model, AssetRef<AnimationClip> clip);
// These two change the materials that are named after the model's own part kind.
void RemoveOutline(SceneObject& model);
void SetSkinBlend(SceneObject& model, const PartsPhotoStudioSettings::SkinBlendSetting& setting);
// A material named "replace_hd" becomes that of the head among the models, and so on. Empty ones are skipped. Throws
// std::runtime_error for a renderer with more materials than sub-meshes.
void ReplaceMaterials(std::span<const Ref<SceneObject>> models);
// Around all meshes that are shown below `root`, as they are posed now.
Bounds ShownBounds(const SceneObject& root);

}  // namespace Qel::StudioModels
