#include "character/cloth_bone/ClothBoneProxies.h"
#include "engine/frame/Frame.h"
#include "engine/object/Service.h"
#include "engine/scene/Search.h"
#include "engine/task/Jobs.h"

namespace Qel {

// Moves all cloth bones once a frame: it reads the animated nodes, advances the groups' solvers and writes the bones.
// Groups share nothing, so many of them are advanced on all cores.
class ClothBoneSystem : public Service<ClothBoneSystem> {
 public:
  void Update() {
    groups.clear();
    size_t boneCount = 0;
    ForEachEnabled<ClothBoneGroupProxy>([&](ClothBoneGroupProxy& group) {
      if (group.isSuspended) return;
      group.StashTransforms();
      groups.push_back(&group);
      boneCount += group.solver.bones.size();
    });
    acceleration = {};
    ForEachEnabled<ClothBoneAdditionalAccelerationProxy>([this](const auto& wind) { acceleration += wind.Value(); });
    steps = ClothBoneSteps::Of(Time::Delta(), Time::Scale());

    const auto advance = [this](size_t index) { groups[index]->solver.Advance(*groups[index], steps, acceleration); };
    if (boneCount >= LeastBonesForThreads) {
      ParallelFor(groups.size(), advance);
    } else {
      for (size_t index = 0; index < groups.size(); ++index) advance(index);
    }
    // Write the poses even if there was no step, because the last frame's edits have been undone.
    for (const ClothBoneGroupProxy* group : groups) group->UnstashTransforms();
  }

 private:
  static constexpr size_t LeastBonesForThreads = 512;  // fewer bones finish before the pool has woken up

  std::vector<ClothBoneGroupProxy*> groups;
  Vec3 acceleration;
  ClothBoneSteps steps;
};

namespace {

constexpr int AfterSpringBones = 1;

const FramePass pass(
    FrameStage::SecondaryMotion, "Cloth bones", [] { ClothBoneSystem::I()->Update(); }, AfterSpringBones);

}  // namespace
}  // namespace Qel
