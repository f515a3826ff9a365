#include "engine/effects/Projector.h"

#include "engine/assets/BuiltinAssets.h"
#include "engine/fields/Fields.h"
#include "engine/render/DrawList.h"

namespace Qel {
namespace {

const Registered<Projector> registered;

// Keeps the box mesh loaded while no projector exists.
struct ProjectorBox : Service<ProjectorBox> {
  const AssetRef<Mesh> mesh = BuiltinAssets::I()->LoadNow<Mesh>("Meshes/Cube.mesh");
};

}  // namespace

void Projector::Fields(FieldVisitor& f) {
  Renderer::Fields(f);
  f("size", size);
  f("center", center);
}

void Projector::Submit(const CameraFrame&, DrawList& list) {
  const Mat4 box = object->LocalToWorld() * Compose(center, {}, size);
  if (!MaterialAt(0) || !std::isnormal(glm::determinant(Mat3(box)))) return;  // the shader needs its inverse
  const VertexStream& stream = ProjectorBox::I()->mesh->Stream();
  list.Add(*MaterialAt(0), stream, stream.All(), box);
}

}  // namespace Qel
