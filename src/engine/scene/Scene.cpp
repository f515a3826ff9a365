/*
 * Keeps the list of loaded scenes and the root objects of each. Load creates an empty scene, which
 * in Single mode also unloads the old ones, and then copies the template's children into it. The
 * survivors are listed by All but are not in `scenes`, so Unload passes over them and only
 * DestroyAll empties them.
 */
#include "engine/scene/Scene.h"

#include <algorithm>

#include "engine/frame/Frame.h"
#include "engine/scene/Template.h"
#include "engine/scene/TreeCopier.h"

namespace Qel {
namespace {

const FramePass ending(FrameStage::Shutdown, "Scenes", PassOf(&Scenes::DestroyAll), ShutdownOrder::Scenes);

}  // namespace

// Returns a copy, so a caller's loop holds while roots come and go.
std::vector<Ref<SceneObject>> Scene::Roots() const {
  std::vector<Ref<SceneObject>> living;
  for (SceneObject* root : roots) {
    if (!root->IsPendingDestroy()) living.emplace_back(root);
  }
  return living;
}

void Scene::Adopt(SceneObject& object) {
  if (object.isTemplate) throw std::logic_error(object.Path() + " is a template");
  object.SetParent(nullptr);
  if (object.scene == this || object.ending) return;
  object.Unlink();
  object.Link(nullptr, this);
}

// Destroy the newest first, because they may still need the older ones.
void Scene::DestroyRoots() {
  // Asks for the last root anew each time, because an OnDestroy may add or remove roots.
  while (!roots.empty()) {
    SceneObject* root = roots.back();
    if (root->ending) {
      root->Unlink();  // we were called from its own OnDestroy
    } else {
      DestroyNow(root);
    }
  }
}

Ref<Scene> Scenes::Load(const Template& content, SceneMode mode) {
  // Its last user may be in a scene that is unloaded now.
  const AssetRef<Template> kept(const_cast<Template*>(&content));
  const Ref<Scene> scene = CreateEmpty(content.Name(), mode);
  TreeCopier::CopyChildrenInto(content.Root(), *scene);
  return scene;
}

Ref<Scene> Scenes::CreateEmpty(std::string name, SceneMode mode) {
  std::vector<Ref<Scene>> replaced;
  if (mode == SceneMode::Single) replaced = All();
  const Ref<Scene> scene = scenes.emplace_back(MakeOwn<Scene>(std::move(name))).Get();
  // The new scene is active before the old ones go, so Unload does not clear `active` and objects
  // created by their callbacks land in the new scene.
  if (mode == SceneMode::Single) SetActive(scene);
  for (const Ref<Scene>& old : replaced) Unload(old);
  return scene;
}

void Scenes::Unload(Ref<Scene> scene) {
  const auto found = std::ranges::find(scenes, scene.Get(), &Own<Scene>::Get);
  if (found == scenes.end()) return;
  // Taken off the list first, so that callbacks no longer find it, but held here until `unloaded`
  // has been raised.
  const Own<Scene> leaving = std::move(*found);
  scenes.erase(found);
  if (active == scene) active = nullptr;
  leaving->DestroyRoots();
  unloaded(*leaving);
}

void Scenes::DestroyAll() {
  // Callbacks may create objects, and Active() then makes a scene for them, so both lists are
  // checked again after each step.
  while (!scenes.empty() || !survivors->roots.empty()) {
    if (scenes.empty()) {
      survivors->DestroyRoots();
    } else {
      Unload(scenes.back().Get());
    }
  }
}

Ref<Scene> Scenes::Find(std::string_view name) const {
  const auto found = std::ranges::find_if(scenes, [name](const Own<Scene>& scene) { return scene->name == name; });
  return found == scenes.end() ? nullptr : found->Get();
}

std::vector<Ref<Scene>> Scenes::All() const {
  std::vector<Ref<Scene>> all{survivors.Get()};
  for (const Own<Scene>& scene : scenes) all.emplace_back(scene.Get());
  return all;
}

Ref<Scene> Scenes::Active() {
  if (!active) SetActive(scenes.empty() ? CreateEmpty("Untitled") : scenes.front().Get());
  return active;
}

void Scenes::SetActive(Ref<Scene> scene) {
  // The field is set before the event, so a listener that asks Active() gets the new scene.
  if (std::exchange(active, scene) != scene) activeChanged(*scene);
}

}  // namespace Qel
