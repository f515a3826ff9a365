#include "engine/render/CullingGroup.h"

#include "engine/frame/Frame.h"
#include "engine/object/Service.h"

namespace Qel {
namespace {

// The live groups, in order of creation.
class CullingGroups : public Service<CullingGroups> {
 public:
  void Update() {
    std::erase(groups, nullptr);
    for (size_t i = 0; i < groups.size(); ++i) {
      if (groups[i]) groups[i]->Update();
    }
  }

  std::vector<Ref<CullingGroup>> groups;
};

const FramePass updating(FrameStage::Followers, "CullingGroups", PassOf(&CullingGroups::Update));

}  // namespace

CullingGroup::CullingGroup() { CullingGroups::I()->groups.push_back(this); }

size_t CullingGroup::Add(const Sphere& sphere) {
  members.push_back({sphere});
  return members.size() - 1;
}

void CullingGroup::RemoveBySwapBack(size_t index) {
  Member& removed = members.at(index);
  removed = members.back();
  members.pop_back();
}

void CullingGroup::Update() {
  const Ref<Camera> viewer = camera ? camera : Camera::Main();
  if (!viewer) return;
  const Frustum frustum = Frustum::Of(viewer->Projection() * viewer->View());
  const Vec3 origin = (reference ? reference : viewer->object)->Position();
  // Iterate by index, because listeners may add and remove members. One that is swapped to an earlier index waits a
  // frame.
  for (size_t i = 0; i < members.size() && IsAlive(); ++i) {
    const Sphere sphere = members[i].sphere;
    const float distance = glm::distance(origin, sphere.center) - sphere.radius;
    const State state{static_cast<int>(std::ranges::upper_bound(distances, distance) - distances.begin()),
                      frustum.Touches(sphere)};
    if (std::exchange(members[i].reported, state) != state) stateChanged(i, state);
  }
}

}  // namespace Qel
