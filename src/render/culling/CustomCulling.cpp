/*
 * Groups components by their list of distances, so that one culling group tests all their spheres,
 * and passes its results on as events. Enabling a component joins it to a group through
 * CustomCullingSystem, and disabling takes it out. The frame pass drops empty groups and moves the
 * spheres of the rest to their objects. A RenderingLayerLOD listens to the component on its object
 * and turns the reported band into layer bits.
 */
#include "render/culling/CustomCulling.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/object/Own.h"
#include "engine/object/Service.h"
#include "engine/render/CullingGroup.h"
#include "engine/render/Renderer.h"

namespace Qel {

// The culling group of all CustomCulling components with the same distances. Member i is sphere i.
class CustomCullingContext : public CullingGroup {
 public:
  explicit CustomCullingContext(const std::vector<float>& thresholds) {
    distances = thresholds;
    stateChanged.Add(
        this, [this](size_t index, State state) { customCullings[index]->ChangeState(state.band, state.visible); });
  }

  bool CompareDistances(const std::vector<float>& thresholds) const { return distances == thresholds; }

  void Join(CustomCulling& culling) {
    culling.context = this;
    culling.indexInContext = Add(SphereOf(culling));
    customCullings.push_back(&culling);
  }

  // The last member fills the gap in both lists, so its index must change too: of A, B, C, D, the
  // loss of B leaves A, D, C with D at 1. If the last member itself leaves, it only overwrites
  // itself before it is popped.
  void Leave(CustomCulling& culling) {
    const size_t index = culling.indexInContext;
    RemoveBySwapBack(index);
    customCullings[index] = customCullings.back();
    customCullings[index]->indexInContext = index;
    customCullings.pop_back();
    culling.context = nullptr;
  }

  void UpdateBoundingSpheres() {
    for (size_t i = 0; i < customCullings.size(); ++i) Set(i, SphereOf(*customCullings[i]));
  }

 private:
  static Sphere SphereOf(const CustomCulling& culling) {
    return {culling.object->Position() + culling.offset, culling.radius};
  }

  std::vector<Ref<CustomCulling>> customCullings;
};

namespace {

// Owns the groups, and moves their spheres before the engine tests them.
class CustomCullingSystem : public Service<CustomCullingSystem> {
 public:
  CustomCullingContext& ContextFor(const std::vector<float>& distances) {
    for (const Own<CustomCullingContext>& context : contexts) {
      if (context->CompareDistances(distances)) return *context;
    }
    // Each group is owned on its own, so growth of the list does not move the groups that members
    // point to.
    return *contexts.emplace_back(MakeOwn<CustomCullingContext>(distances));
  }

  void Update() {
    std::erase_if(contexts, [](const Own<CustomCullingContext>& context) { return context->Count() == 0; });
    for (const Own<CustomCullingContext>& context : contexts) context->UpdateBoundingSpheres();
  }

 private:
  std::vector<Own<CustomCullingContext>> contexts;
};

const Registered<CustomCulling, RenderingLayerLOD> registered;
const FramePass updating(FrameStage::Followers, "CustomCulling", PassOf(&CustomCullingSystem::Update), -1);

}  // namespace

void CustomCulling::Fields(FieldVisitor& f) {
  f("radius", radius);
  f("distances", distances);
  f("offset", offset);
}

void CustomCulling::OnEnable() { CustomCullingSystem::I()->ContextFor(distances).Join(*this); }

void CustomCulling::OnDisable() {
  if (context) context->Leave(*this);
}

void RenderingLayerLOD::Fields(FieldVisitor& f) {
  f("targetRenderer", targetRenderer);
  f("renderingLayerMaskPerDistance", renderingLayerMaskPerDistance);
}

void RenderingLayerLOD::OnStart() {
  if (const auto culling = object->Get<CustomCulling>()) culling->onStateChanged.Add(this, &RenderingLayerLOD::Apply);
}

void RenderingLayerLOD::Apply(int band, bool visible) {
  if (!targetRenderer) return;
  uint32_t& mask = targetRenderer->renderingLayerMask;
  // Clears the bits of all bands first and leaves other bits alone: with entries 1, 2 and 4, a
  // mask of 10 becomes 12 in band 2. Out of view, or beyond the last entry, the bits stay cleared.
  for (const uint32_t bits : renderingLayerMaskPerDistance) mask &= ~bits;
  if (visible && band < std::ssize(renderingLayerMaskPerDistance)) mask |= renderingLayerMaskPerDistance[band];
}

}  // namespace Qel
