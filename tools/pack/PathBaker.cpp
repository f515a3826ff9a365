/*
 * Bakes a .pathsource description into a navigation mesh. The scene it names is loaded through the
 * BakeSource, and the root of that scene goes to BakePathMesh together with the walker's settings.
 */
#include "engine/assets/Baker.h"
#include "engine/fields/Fields.h"
#include "engine/navigation/PathMesh.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

// A .pathsource file: {"scene": "Yard/Yard.scene", "walker": {...}}
struct PathSource {
  void Fields(FieldVisitor& f) {
    f("scene", scene);
    f("walker", walker);
  }

  std::string scene;
  PathMeshSettings walker;
};

Bytes BakePaths(BakeSource& source) {
  PathSource description;
  // A description that fits only in part stops the bake here, before its scene is loaded.
  if (!FromJson(Json::Parse(AsText(source.File().bytes)), description, source.File().path)) {
    throw std::runtime_error("a field doesn't fit");
  }
  return BakePathMesh(source.LoadOther(description.scene).As<Template>()->Root(), description.walker);
}

const Baker baker(".pathsource", ".paths", &BakePaths);

}  // namespace
}  // namespace Qel
