#pragma once

#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/object/Service.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Template;

// A named list of root objects, which it owns. Scenes owns it.
class Scene : public Object {
 public:
  explicit Scene(std::string name) : name(std::move(name)) {}

  std::vector<Ref<SceneObject>> Roots() const;
  // Makes `object` a root of this scene and keeps its world pose.
  void Adopt(SceneObject& object);
  std::string Describe() const override { return "scene " + name; }

  const std::string name;

 private:
  friend class SceneObject;
  friend class Scenes;
  void DestroyRoots();

  RecycledVector<SceneObject*> roots;
};

enum class SceneMode {
  Single,    // in place of all others
  Additive,  // beside them
};

// The scenes that are loaded. Searches and the frame see all of them as one world.
class Scenes : public Service<Scenes> {
 public:
  // Creates a scene from a .scene asset by copying the children of its root. The scene is named after the file. All
  // objects can be found by searches before the first OnCreate runs.
  Ref<Scene> Load(const Template& content, SceneMode mode = SceneMode::Single);
  Ref<Scene> CreateEmpty(std::string name, SceneMode mode = SceneMode::Additive);
  // Destroys it and its objects at once.
  void Unload(Ref<Scene> scene);

  Ref<Scene> Find(std::string_view name) const;
  // The first scene in the list holds the objects that are kept across loads.
  std::vector<Ref<Scene>> All() const;

  // Where new objects without a parent go: the last loaded as Single, unless another was set.
  Ref<Scene> Active();
  void SetActive(Ref<Scene> scene);

  // Makes it a root that no load or unload of a scene destroys.
  void KeepAcrossLoads(SceneObject& object) { survivors->Adopt(object); }

  // Destroys every object. Those that are kept across loads are destroyed last.
  void DestroyAll();

  Event<Scene&> unloaded;  // its objects have gone; also for each that a Single load replaces
  Event<Scene&> activeChanged;

 private:
  void OnDestroy() override { DestroyAll(); }

  Own<Scene> survivors = MakeOwn<Scene>("Survivors");
  std::vector<Own<Scene>> scenes;
  Ref<Scene> active;
};

}  // namespace Qel
