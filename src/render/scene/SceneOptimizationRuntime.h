#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/object/Asset.h"
#include "engine/scene/Scene.h"
#include "render/scene/SceneProvider.h"

namespace Qel {

// A block of a stage. Its simplified scene is `name` + "_hlod". With `hasObjects` it also has the detailed scene
// `name`.
struct BoundingVolumeNode {
  void Fields(FieldVisitor& f);

  Bounds bounds;
  std::string name;
  bool hasObjects = false;
  std::vector<BoundingVolumeNode> children;  // they are loaded while this one is detailed
};

// The tree of a stage's blocks.
struct BoundingVolumeNodeData : Asset {
  void Fields(FieldVisitor& f);

  std::vector<BoundingVolumeNode> rootNodes;
};

// Marks its object as a place around which the stage is detailed.
class SceneOptimizationViewPositionProxy : public Component {};

// Streams a stage's blocks: detailed near a view position, simplified elsewhere. Changes happen in batches, and a batch
// is shown only when all of it has loaded, so the stage never has a hole. Without a view position it does nothing.
class SceneOptimizationRuntime : public Component {
 public:
  enum class RuntimeNodeState { None, HLOD, Detailed };

  // Empty if the stage is not streamed.
  static Ref<SceneOptimizationRuntime> Current();

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // Whether any block is being loaded or unloaded.
  bool IsDirty() const { return !dirtyNodes.empty(); }
  void ChangeThresholds(float upDistanceScale, float downDistanceOffset);
  // Returns the state of the deepest loaded block that contains the position.
  RuntimeNodeState QueryRuntimeNodeState(const Vec3& position) const { return Query(rootNodes, position); }

  AssetRef<SceneProvider> sceneProvider = MakeAsset<ManagedAssetsSceneProvider>();
  AssetRef<BoundingVolumeNodeData> boundingVolumeNodeData;
  float detailUpDistanceScale = 2;     // a block is detailed within this multiple of its radius
  float detailDownDistanceOffset = 5;  // and stays detailed up to this many metres further away

 private:
  struct RuntimeNode {
    std::string HLODSceneName() const { return block->name + "_hlod"; }

    const BoundingVolumeNode* block = nullptr;
    std::vector<RuntimeNode> children;
    float detailUpDistanceSqr = 0;  // from a view position to its centre
    float detailDownDistanceSqr = 0;
    RuntimeNodeState currentState = RuntimeNodeState::None;
    RuntimeNodeState nextState = RuntimeNodeState::None;
    Ref<Scene> scene;
    Task<Ref<Scene>> loadingTask;
    Task<> unloadingTask;
    // These two are set on a root node when a load in its tree has failed.
    double retryTime = 0;
    RuntimeNodeState failedState = RuntimeNodeState::None;
  };
  struct DirtyNode {
    RuntimeNode* node;
    RuntimeNode* root;
  };

  static std::vector<RuntimeNode> MakeNodes(const std::vector<BoundingVolumeNode>& blocks);
  static RuntimeNodeState Query(std::span<const RuntimeNode> nodes, const Vec3& position);
  void OnStart() override;
  void UpdateThresholds(std::span<RuntimeNode> nodes) const;
  void Evaluate(RuntimeNode& node, RuntimeNode& root, bool isParentDetailed);
  RuntimeNodeState WantedState(const RuntimeNode& node) const;
  bool LoadBatch();
  void GiveUpFailedTrees();
  void SwitchOver(RuntimeNode& node);

  std::vector<RuntimeNode> rootNodes;
  std::vector<DirtyNode> dirtyNodes;
  std::vector<Vec3> viewPositions;
  bool isUnloading = false;
};

}  // namespace Qel
