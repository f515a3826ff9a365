/*
 * Swaps the blocks of a stage between a detailed scene, a simplified one and none, by their
 * distance to the view positions. FrameStep works in batches: Evaluate walks the trees and lists
 * the nodes that must change, LoadBatch loads what they need over as many steps as it takes, and
 * SwitchOver then changes all of them in one step. No new evaluation starts until the old scenes
 * are unloaded. Failed loads put the whole tree off until a retry.
 */
#include "render/scene/SceneOptimizationRuntime.h"

#include "engine/assets/Settings.h"
#include "engine/base/Log.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

using enum SceneOptimizationRuntime::RuntimeNodeState;

constexpr double RetrySeconds = 5;

const Registered<SceneOptimizationRuntime, SceneOptimizationViewPositionProxy> registered;
const RegisteredSettings<BoundingVolumeNodeData> registeredData;

// Null for a node that needed no scene as well as for a failed load. Its callers run only after
// LoadBatch has reported that all loads have ended.
Ref<Scene> LoadedScene(const Task<Ref<Scene>>& load) { return load && !load.HasFailed() ? load.Result() : nullptr; }

void SetRootsActive(const Scene& scene, bool on) {
  for (const Ref<SceneObject>& root : scene.Roots()) root->SetActive(on);
}

}  // namespace

void BoundingVolumeNode::Fields(FieldVisitor& f) {
  f("bounds", bounds);
  f("name", name);
  f("hasObjects", hasObjects);
  f("children", children);
}

void BoundingVolumeNodeData::Fields(FieldVisitor& f) { f("rootNodes", rootNodes); }

Ref<SceneOptimizationRuntime> SceneOptimizationRuntime::Current() {
  return FindObjectOfType<SceneOptimizationRuntime>();
}

void SceneOptimizationRuntime::Fields(FieldVisitor& f) {
  f("sceneProvider", sceneProvider);
  f("boundingVolumeNodeData", boundingVolumeNodeData);
  f("detailUpDistanceScale", detailUpDistanceScale);
  f("detailDownDistanceOffset", detailDownDistanceOffset);
}

void SceneOptimizationRuntime::OnStart() {
  if (boundingVolumeNodeData) rootNodes = MakeNodes(boundingVolumeNodeData->rootNodes);
  UpdateThresholds(rootNodes);
}

auto SceneOptimizationRuntime::MakeNodes(const std::vector<BoundingVolumeNode>& blocks) -> std::vector<RuntimeNode> {
  std::vector<RuntimeNode> nodes;
  for (const BoundingVolumeNode& block : blocks)
    nodes.push_back({.block = &block, .children = MakeNodes(block.children)});
  return nodes;
}

void SceneOptimizationRuntime::UpdateThresholds(std::span<RuntimeNode> nodes) const {
  for (RuntimeNode& node : nodes) {
    // Extents of (30, 0, 40) have a length of 50. With a scale of 2 and an offset of 10, the block
    // turns detailed within 100 and simplified again only beyond 110, so a view near the edge
    // doesn't make it flip. Squares are kept to spare WantedState the roots.
    const float up = glm::length(node.block->bounds.extents) * detailUpDistanceScale;
    const float down = up + detailDownDistanceOffset;
    node.detailUpDistanceSqr = up * up;
    node.detailDownDistanceSqr = down * down;
    UpdateThresholds(node.children);
  }
}

void SceneOptimizationRuntime::ChangeThresholds(float upDistanceScale, float downDistanceOffset) {
  detailUpDistanceScale = upDistanceScale;
  detailDownDistanceOffset = downDistanceOffset;
  UpdateThresholds(rootNodes);
  Log::Debug("LOD threshold is changed to (DetailUpDistanceScale={}, DetailDownDistanceOffset={})", upDistanceScale,
             downDistanceOffset);
}

// The deepest node that shows something wins. A parent answers only if no child around the
// position does, and None means that nothing is shown there.
auto SceneOptimizationRuntime::Query(std::span<const RuntimeNode> nodes, const Vec3& position) -> RuntimeNodeState {
  for (const RuntimeNode& node : nodes) {
    if (!node.block->bounds.Contains(position)) continue;
    if (const RuntimeNodeState below = Query(node.children, position); below != None) return below;
    if (node.currentState != None) return node.currentState;
  }
  return None;
}

void SceneOptimizationRuntime::FrameStep() {
  if (!IsDirty()) {
    viewPositions.clear();
    ForEachEnabled<SceneOptimizationViewPositionProxy>(
        [this](const Component& proxy) { viewPositions.push_back(proxy.object->Position()); });
    // Without a view position everything stays as it is, instead of counting as far away.
    if (viewPositions.empty()) return;
    // A root has no parent that could stand in for it, so it counts as having a detailed one.
    for (RuntimeNode& root : rootNodes) Evaluate(root, root, /*isParentDetailed=*/true);
    return;
  }
  if (!isUnloading) {
    if (!LoadBatch()) return;
    GiveUpFailedTrees();
    for (const DirtyNode& dirty : dirtyNodes) SwitchOver(*dirty.node);
  }
  isUnloading = std::ranges::any_of(dirtyNodes, [](const auto& dirty) { return !dirty.node->unloadingTask.IsDone(); });
  if (!isUnloading) dirtyNodes.clear();
}

auto SceneOptimizationRuntime::WantedState(const RuntimeNode& node) const -> RuntimeNodeState {
  const float reachSqr = node.currentState == Detailed ? node.detailDownDistanceSqr : node.detailUpDistanceSqr;
  const auto isNear = [&](const Vec3& position) {
    return SquaredLength(position - node.block->bounds.center) <= reachSqr;
  };
  return std::ranges::any_of(viewPositions, isNear) ? Detailed : HLOD;
}

// After a failure a tree stays as it is for a while. One that shows nothing yet tries its simplified scene meanwhile.
void SceneOptimizationRuntime::Evaluate(RuntimeNode& node, RuntimeNode& root, bool isParentDetailed) {
  const bool waitsForRetry = Time::Now() < root.retryTime;
  // Goes on during the wait only if the tree shows nothing and it wasn't the simplified scene that
  // failed.
  if (waitsForRetry && (root.currentState != None || root.failedState == HLOD)) return;
  // A parent that isn't detailed stands for its whole tree, so the nodes below it show nothing.
  node.nextState = !isParentDetailed ? None : waitsForRetry ? HLOD : WantedState(node);
  const bool changes = node.nextState != node.currentState;
  if (changes) dirtyNodes.push_back({&node, &root});
  // Below an unchanged node that isn't detailed, all is None already. Below a detailed one,
  // children still have distances of their own to check.
  if (!changes && node.currentState != Detailed) return;
  for (RuntimeNode& child : node.children) Evaluate(child, root, node.nextState == Detailed);
}

// Returns whether all loads have ended.
bool SceneOptimizationRuntime::LoadBatch() {
  bool isLoaded = true;
  for (const auto& [node, root] : dirtyNodes) {
    const bool needsScene = node->nextState == HLOD || (node->nextState == Detailed && node->block->hasObjects);
    if (needsScene && !node->loadingTask) {
      // It must end with the stage, or a block that arrives late would stand in the next one.
      const std::string name = node->nextState == HLOD ? node->HLODSceneName() : node->block->name;
      node->loadingTask = sceneProvider->LoadSceneAsync(name).EndWith(this);
    }
    // There is no early exit, so that all loads of the batch start in the same step.
    isLoaded = isLoaded && node->loadingTask.IsDone();
  }
  return isLoaded;
}

// A parent and its children replace each other, so one failed load keeps the old scenes of its whole tree.
void SceneOptimizationRuntime::GiveUpFailedTrees() {
  const double retryTime = Time::Now() + RetrySeconds;
  for (const auto& [node, root] : dirtyNodes) {
    // A load that ends without a scene counts as failed too.
    if (!node->loadingTask || LoadedScene(node->loadingTask)) continue;
    if (root->failedState == None) Log::Warning("Can't load subscene. ({})", node->block->name);
    // Must be read before the loop below resets `nextState`, and tells Evaluate which kind of
    // scene failed.
    root->failedState = root->nextState;
    root->retryTime = retryTime;
  }
  for (const auto& [node, root] : dirtyNodes) {
    // The time just set marks the trees that failed in this step; earlier failures have an older
    // one. Their nodes keep their state, even those whose own load succeeded.
    if (root->retryTime == retryTime) node->nextState = node->currentState;
  }
}

void SceneOptimizationRuntime::SwitchOver(RuntimeNode& node) {
  // Emptying the task lets a later change start a new load.
  Ref<Scene> spare = LoadedScene(std::exchange(node.loadingTask, {}));
  // After the swap `spare` is the old scene. A node that was given up doesn't swap, so `spare` is
  // the scene loaded in vain, if any. Either way it is what has to be unloaded.
  if (node.nextState != node.currentState) std::swap(node.scene, spare);
  node.currentState = node.nextState;
  if (node.scene) SetRootsActive(*node.scene, true);
  if (!spare) return;
  SetRootsActive(*spare, false);
  node.unloadingTask = sceneProvider->UnloadSceneAsync(spare);
}

}  // namespace Qel
