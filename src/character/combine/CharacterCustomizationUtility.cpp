/*
 * Combines the skinned parts of a character into one mesh on one renderer with one merged
 * skeleton. Material slots are first grouped by material, and each group becomes a sub-mesh with
 * the material of the same index. CombineInternal then merges the bones, carries the spring bones,
 * cloth bones and constraints over, builds the mesh and only at the end changes the target
 * renderer. The context it returns holds what was made, and its Dispose takes the mesh off the
 * renderer again.
 */
#include "character/combine/CharacterCustomizationUtility.h"

#include <regex>

#include <fmt/format.h>

#include "character/combine/MeshSkinningUtility.h"
#include "character/combine/NativeMeshUtility.h"
#include "character/combine/TextureAtlas.h"
#include "character/setups/ClothBoneSetup.h"
#include "character/setups/ConstraintSetup.h"
#include "character/setups/SpringBoneSetup.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

constexpr std::string_view ReferenceBoneName = "Character1_Reference";
constexpr std::string_view ReplaceMaterialPrefix = "replace_";
constexpr std::string_view AllowedShaderPrefix = "QEL_";

// One material slot of one part.
struct CharacterPartDescriptor {
  Ref<SkinnedMeshRenderer> renderer;
  size_t subMeshIndex = 0;
  AssetRef<Material> material;
};

// The slots that become one sub-mesh of the combined mesh.
struct CharacterSubMeshDescriptor {
  AssetRef<Material> referenceMaterial;
  std::vector<CharacterPartDescriptor> partDescriptors;
  std::vector<TextureCombineDescriptor> textureCombineDescriptors;  // the grouping asks for no atlases
};

using Groups = std::vector<CharacterSubMeshDescriptor>;
using ModelsByKind = std::map<std::string, Ref<SceneObject>, std::less<>>;

// "ch_001_gl01_hd001_01" is of the kind "hd".
ModelsByKind IndexByKind(std::span<const Ref<SceneObject>> models) {
  static const std::regex PrefabNamePattern(R"(^ch_\d+_[a-zA-Z]+\d+_([a-zA-Z]+)\d+_\d+$)");
  ModelsByKind byKind;
  for (const Ref<SceneObject>& model : models) {
    // If two models are of the same kind, the later one wins. Models whose names do not fit are
    // left out and can't supply a replacement.
    if (std::smatch match; std::regex_match(model->name, match, PrefabNamePattern)) byKind[match[1]] = model;
  }
  return byKind;
}

AssetRef<Material> Replaced(const AssetRef<Material>& material, const ModelsByKind& byKind) {
  const std::string name = material->Name();
  if (!name.starts_with(ReplaceMaterialPrefix)) return material;
  // A material named "replace_hd" looks up "hd" and takes the first material of that model's
  // renderer. If the model, renderer or material is absent, the placeholder material itself is
  // used.
  const auto model = byKind.find(name.substr(ReplaceMaterialPrefix.size()));
  const Ref<Renderer> renderer = model == byKind.end() ? nullptr : model->second->GetInChildren<Renderer>();
  return renderer && renderer->MaterialAt(0) ? renderer->materials[0] : material;
}

void AddSlots(const Ref<SkinnedMeshRenderer>& renderer, const ModelsByKind& replacements, Groups& groups) {
  // Fewer materials than sub-meshes are accepted: sub-meshes without a slot are left out of the
  // combined mesh.
  if (renderer->materials.size() > renderer->mesh->SubMeshCount()) {
    throw std::runtime_error("There are more materials than submeshs. (" + renderer->object->name + ")");
  }
  for (size_t slot = 0; slot < renderer->materials.size(); ++slot) {
    const AssetRef<Material> material =
        renderer->materials[slot] ? Replaced(renderer->materials[slot], replacements) : nullptr;
    // A placeholder shader means that the material or its shader could not be read.
    if (!material || !material->shader || material->shader->IsPlaceholder()) {
      throw std::runtime_error(fmt::format("{} has no material in slot {}", renderer->Describe(), slot));
    }
    // Slots with other shaders are dropped without an error. The test comes after the check above,
    // so an unreadable material still stops the combine.
    if (!material->shader->Name().starts_with(AllowedShaderPrefix)) continue;
    // The search uses the material after replacement, so a slot with "replace_hd" joins the group
    // of the head's own material. New groups go to the end, which makes the order of first
    // appearance the order of the sub-meshes.
    auto group = std::ranges::find(groups, material, &CharacterSubMeshDescriptor::referenceMaterial);
    if (group == groups.end()) group = groups.insert(groups.end(), {material});
    group->partDescriptors.push_back({renderer, slot, material});
  }
}

Groups GroupByMaterial(std::span<const Ref<SceneObject>> models, const ModelsByKind& replacements) {
  Groups groups;
  for (const Ref<SceneObject>& model : models) {
    for (const Ref<SkinnedMeshRenderer>& renderer : model->GetAllInChildren<SkinnedMeshRenderer>()) {
      if (renderer->mesh) AddSlots(renderer, replacements, groups);
    }
  }
  return groups;
}

SkinningDescriptor CreateSkinningDescriptor(const SkinnedMeshRenderer& renderer) {
  // The search starts at the topmost node, since the skeleton may lie beside the renderer instead
  // of under it.
  Ref<SceneObject> root = renderer.object;
  while (root->Parent()) root = root->Parent();
  std::vector<Ref<SceneObject>> nodes;
  if (const Ref<SceneObject> reference = root->FindDeepChild(ReferenceBoneName)) {
    nodes = MeshSkinningUtility::NodesOf(*reference, Inactive::Skip);
  }
  // Every mask in the hierarchy applies to each of its renderers. Names that a mask lists are
  // removed from the extra nodes, while the renderer's own bones are passed on unfiltered.
  for (const Ref<BoneCombineMask>& mask : root->GetAllInChildren<BoneCombineMask>()) {
    std::erase_if(
        nodes, [&](const Ref<SceneObject>& node) { return std::ranges::count(mask->exceptBoneNames, node->name) > 0; });
  }
  return MeshSkinningUtility::CreateSkinningDescriptor(renderer.bones, nodes);
}

// Adds the group's material to the context, and returns the place of each part in its atlas.
std::vector<Rect> ChooseMaterial(const CharacterSubMeshDescriptor& group, CharacterCombineContext& context) {
  // A single part has nothing to share an atlas with. The full rectangle from 0 to 1 stands for
  // the whole texture.
  if (group.textureCombineDescriptors.empty() || group.partDescriptors.size() < 2) {
    context.materials.push_back(group.referenceMaterial);
    return std::vector(group.partDescriptors.size(), Rect{0, 0, 1, 1});
  }
  std::vector<AssetRef<Material>> sources;
  for (const CharacterPartDescriptor& part : group.partDescriptors) sources.push_back(part.material);
  const AtlasMaterial atlas = CombineMaterials(*group.referenceMaterial, sources, group.textureCombineDescriptors);
  context.materials.push_back(atlas.material);
  // Listed a second time because materials also holds the shared source materials, while
  // combinedMaterials holds just the ones created here.
  context.combinedMaterials.push_back(atlas.material);
  return atlas.rects;
}

// Spring bones, cloth bones and constraints follow their nodes onto the merged skeleton.
void CarrySetupsOver(std::span<const Ref<SceneObject>> models, SceneObject& rootBone) {
  // All three are collected from the models before the first one is applied to the merged
  // skeleton.
  const auto springs = CreateSerializationData<SpringBoneSerializationData>(models);
  const auto cloth = CreateSerializationData<ClothBoneSerializationData>(models);
  const auto constraints = CreateSerializationData<ConstraintsSerializationData>(models);
  NodesByName nodes(rootBone);
  springs.RemoveNotExistingAndAddOrReplaceAllTo(nodes);
  cloth.RemoveNotExistingAndAddOrReplaceAllTo(nodes);
  constraints.RemoveNotExistingAndAddOrReplaceAllTo(nodes);
}

std::vector<Ref<SceneObject>> AllModels(const CharacterCombineRequest& request) {
  std::vector<Ref<SceneObject>> models = request.bodyPrefabs;
  models.insert(models.end(), request.weaponPrefabs.begin(), request.weaponPrefabs.end());
  return models;
}

// Merges the skeletons, builds the mesh of these groups and puts it on the renderer.
Task<std::shared_ptr<CharacterCombineContext>> CombineInternal(Groups groups, CharacterCombineRequest request) {
  const auto context = std::make_shared<CharacterCombineContext>();
  std::vector<MeshCombineDescriptor> descriptors;
  std::vector<SkinningDescriptor> skinning;
  for (size_t index = 0; index < groups.size(); ++index) {
    // Adds exactly one material per group, so the group's index serves as both the sub-mesh index
    // and the material index.
    const std::vector<Rect> rects = ChooseMaterial(groups[index], *context);
    for (size_t i = 0; const CharacterPartDescriptor& part : groups[index].partDescriptors) {
      // Both lists grow by one entry per part and must stay in step, because the bone mappings
      // below are matched to the descriptors by position. A renderer with two slots in use appears
      // twice.
      descriptors.push_back({part.renderer->mesh, part.subMeshIndex, index, rects[i++]});
      skinning.push_back(CreateSkinningDescriptor(*part.renderer));
    }
  }
  CombinedBones skeleton = MeshSkinningUtility::CombineBones(skinning, *request.rootBone);
  // Runs after CombineBones, so that the setups can find nodes that the merge has added under the
  // root bone.
  CarrySetupsOver(AllModels(request), *request.rootBone);
  for (size_t i = 0; i < descriptors.size(); ++i)
    descriptors[i].boneIndexMapping = std::move(skeleton.boneIndexMappings[i]);

  context->combinedMesh = MakeAsset<Mesh>();
  // The renderer keeps its previous mesh while this one is being built.
  co_await NativeMeshUtility::CombineAsync(
      std::move(descriptors), {request.skinWeightCount, request.combineBlendShapes}, context->combinedMesh);

  context->targetRenderer = request.targetRenderer;
  SkinnedMeshRenderer& renderer = *request.targetRenderer;
  // There is no wait between these assignments, so no frame is drawn with the new mesh on the old
  // bones or materials.
  renderer.mesh = context->combinedMesh;
  renderer.bones = std::move(skeleton.bones);
  renderer.materials = context->materials;
  renderer.rootBone = request.rootBone;
  co_return context;
}

}  // namespace

void CharacterCombineContext::Dispose() {
  // The renderer is cleared only while it still shows this mesh. If a newer combine has put its
  // own mesh there, only the references held here are dropped. A second call finds them empty and
  // does nothing to the renderer.
  if (targetRenderer && combinedMesh && targetRenderer->mesh == combinedMesh) {
    targetRenderer->mesh = nullptr;
    targetRenderer->materials.clear();
    targetRenderer->ReleaseStreams();
  }
  *this = {};
}

Task<std::shared_ptr<CharacterCombineContext>> CharacterCustomizationUtility::CombineAsync(
    CharacterCombineRequest request) {
  const std::vector<Ref<SceneObject>> models = AllModels(request);
  // Checked before grouping, which uses every model without a test for null.
  if (models.empty() || std::ranges::count(models, nullptr) > 0) throw std::runtime_error("a part's model is missing");

  // Only body parts can supply and receive replacements. The weapons below get an empty index, so
  // their materials stay as they are.
  Groups groups = GroupByMaterial(request.bodyPrefabs, IndexByKind(request.bodyPrefabs));
  // Spreads the grouping over several frames instead of doing it all in one.
  co_await NextFrame();
  // Weapon groups are appended and not merged with the body's. A material used by both therefore
  // gives two sub-meshes.
  std::ranges::move(GroupByMaterial(request.weaponPrefabs, {}), std::back_inserter(groups));
  co_await NextFrame();

  // The request may be moved only now, because the weapon prefabs were still needed after the
  // first wait.
  co_return co_await CombineInternal(std::move(groups), std::move(request));
}

}  // namespace Qel
