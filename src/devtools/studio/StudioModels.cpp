/*
 * Poses part models, changes their materials and measures them for the photo studio. Object and
 * material names carry a code for the kind of part, and the material functions go by it:
 * RemoveOutline and SetSkinBlend touch materials whose code equals the model's, while
 * ReplaceMaterial swaps placeholders for the material of another model in the group. ShownBounds
 * measures meshes as they stand, so pose and active state must be set before it.
 */
#include "devtools/studio/StudioModels.h"

#include <regex>

#include "engine/animation/Animator.h"
#include "engine/render/SkinnedMeshRenderer.h"

namespace Qel {
namespace {

// Must equal the clip name in Pose's JSON, since OverrideClip goes by it.
constexpr std::string_view PoseSlot = "equip00";

std::string FirstGroup(const std::string& name, const std::regex& pattern) {
  std::smatch match;
  return std::regex_match(name, match, pattern) ? match.str(1) : "";
}

// "hd" for "ch_001_gl01_hd001_01(Clone)"; empty for any other kind of name.
std::string PartCode(const std::string& name) {
  static const std::regex PrefabNamePattern(R"(^ch_\d+_[a-zA-Z]+\d+_([a-zA-Z]+)\d+_\d+.*$)");
  return FirstGroup(name, PrefabNamePattern);
}

// The studio calls this on models that are switched off, so inactive children are searched too.
// Just the first renderer found counts. A model whose name has no code gets no materials; without
// that test it would match materials with unparsable names, as both codes would be empty.
std::vector<AssetRef<Material>> OwnMaterialsOf(SceneObject& model) {
  const std::string code = PartCode(model.name);
  const Ref<Renderer> renderer = model.GetInChildren<Renderer>(Inactive::Include);
  std::vector<AssetRef<Material>> materials;
  for (size_t slot = 0; renderer && !code.empty() && slot < renderer->materials.size(); ++slot) {
    if (renderer->MaterialAt(slot) && PartCode(renderer->MaterialAt(slot)->Name()) == code)
      materials.push_back(renderer->OwnMaterial(slot));
  }
  return materials;
}

}  // namespace

void StudioModels::Pose(SceneObject& model, AssetRef<AnimationClip> clip) {
  FieldReader reader("the photo studio's controller");
  const Ref<Animator> animator = model.GetOrAdd<Animator>();
  // The state has speed 0, so the clip stays at its start, and Update(0) applies the pose at once
  // without any time passing.
  animator->SetController(AnimatorController::FromJson(
      Json::Parse(R"({"layers": [{"states": [{"name": "pose", "speed": 0, "clip": {"name": "equip00"}}]}]})"), reader));
  animator->OverrideClip(PoseSlot, std::move(clip));
  animator->Update(0);
}

void StudioModels::RemoveOutline(SceneObject& model) {
  for (const AssetRef<Material>& material : OwnMaterialsOf(model)) {
    material->Set("_SilhouettelineWidth", 0.0f);
    material->Set("_SilhouettelineMinWidth", 0.0f);
    material->Set("_HatchColor", material->GetColor("_HatchColor").WithAlpha(0));
  }
}

void StudioModels::SetSkinBlend(SceneObject& model, const PartsPhotoStudioSettings::SkinBlendSetting& setting) {
  for (const AssetRef<Material>& material : OwnMaterialsOf(model)) {
    material->SetKeyword("_USE_SKINMASK_ON", true);
    material->Set("_SkinBlend", setting.skinBlend);
    material->Set("_Use_GrayscaleHair", setting.useGrayScaleHair);
    material->Set("_Use_GrayscaleEye", setting.useGrayScaleEye);
  }
}

void StudioModels::ReplaceMaterial(std::span<const Ref<SceneObject>> models) {
  static const std::regex ReplaceMaterialNamePattern("^replace_([a-zA-Z]+).*$");
  std::map<std::string, AssetRef<Material>> byPartCode;
  std::vector<Ref<SkinnedMeshRenderer>> renderers;
  // The first pass notes one material for each part code and the second fills the slots, so a
  // model may take the material of one that comes after it.
  for (const Ref<SceneObject>& model : models) {
    if (!model) continue;
    const Ref<Renderer> first = model->GetInChildren<Renderer>();
    if (first && first->MaterialAt(0) && !PartCode(model->name).empty())
      byPartCode[PartCode(model->name)] = first->materials[0];
    std::ranges::copy(model->GetAllInChildren<SkinnedMeshRenderer>(), std::back_inserter(renderers));
  }
  for (const Ref<SkinnedMeshRenderer>& renderer : renderers) {
    if (renderer->mesh && renderer->materials.size() > renderer->mesh->SubMeshCount()) {
      throw std::runtime_error("There are more materials than submeshs. (" + renderer->object->name + ")");
    }
    for (AssetRef<Material>& material : renderer->materials) {
      // An empty slot or a name without the prefix finds nothing: FirstGroup then gives an empty
      // string, which is never stored as a key.
      const auto found =
          material ? byPartCode.find(FirstGroup(material->Name(), ReplaceMaterialNamePattern)) : byPartCode.end();
      if (found != byPartCode.end() && found->second->shader->Name().starts_with("QEL_")) material = found->second;
    }
  }
}

Bounds StudioModels::ShownBounds(const SceneObject& root) {
  std::optional<Bounds> bounds;
  // The first point starts the box, so the world's origin is not drawn into it.
  const auto add = [&bounds](const Vec3& point) { (bounds ? *bounds : bounds.emplace(point)).Encapsulate(point); };
  for (const Ref<MeshRenderer>& renderer : root.GetAllInChildren<MeshRenderer>()) {
    if (!renderer->mesh) continue;
    // A skinned mesh is baked, since its pose moves the vertices. For other meshes two opposite
    // corners of the box are enough.
    if (auto* skinned = dynamic_cast<SkinnedMeshRenderer*>(renderer.Get())) {
      for (const SurfaceVertex& vertex : skinned->Bake()) add(skinned->object->PointToWorld(vertex.position));
    } else {
      add(renderer->WorldBounds().Min());
      add(renderer->WorldBounds().Max());
    }
  }
  return bounds.value_or(Bounds());
}

}  // namespace Qel
