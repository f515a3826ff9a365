/*
 * LoadStage has to come before Populate, since it mounts the folders from which both load their
 * scenes. Populate loads additively, which keeps the stage.
 */
#include "examples/walk/Town.h"

#include "engine/assets/BuiltinAssets.h"
#include "engine/navigation/PathMesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace Qel {

Ref<SceneObject> Town::LoadStage() {
  for (const char* folder : {"content/served/default", "content/served/stage", "examples/walk/content"}) {
    BuiltinAssets::I()->Mount(std::filesystem::path(QEL_PROJECT_FOLDER) / folder);
  }
  const Ref<Scene> stage = Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Tutorial/stage_tutorial.scene"));
  // The last root of the stage is taken for the parent of its colliders, so the order of roots in
  // that scene matters.
  const Ref<SceneObject> colliders = stage->Roots().back();
  const Bytes baked = BakePathMesh(*colliders, {.layers = Ground});
  colliders->Add<PathSurface>()->mesh = MakeAsset<PathMesh>(PathMesh::Decode(baked));
  return colliders;
}

void Town::Populate() {
  Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Walk/Walk.scene"), SceneMode::Additive);
}

}  // namespace Qel
