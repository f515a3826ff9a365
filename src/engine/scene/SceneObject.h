#pragma once

#include <iterator>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "engine/scene/ComponentIndex.h"

namespace Qel {

class Scene;

// Whether a search looks at inactive objects too.
enum class Inactive { Skip, Include };
// Which pose stays the same when an object gets another parent.
enum class Keep { WorldPose, LocalPose };
// In an offline battle, server and client objects share one world. Each sees only its own side and `Both`.
enum class Side : uint8_t { Inherited, Both, Server, Client };

// A node of a scene or of a template: a name, a pose, components and children. Its parent owns it, or its scene.
// Its searches, counts and walks skip the components and children that Destroy was called for.
class SceneObject final : public Object {
 public:
  class ChildRange;

  // Without a parent, the object becomes a root of the active scene.
  static Ref<SceneObject> Create(std::string name, Ref<SceneObject> parent = nullptr);

  std::string name;
  std::string tag;

  // The names from its root down to it: "Lobby/Panel/Title".
  std::string Path() const;
  std::string Describe() const override { return Path(); }
  int Layer() const { return layer; }
  void SetLayer(int layer);
  // Returns the effective side, which is never Inherited. It is Both unless the object or an ancestor sets a side.
  Side WorldSide() const;
  void SetSide(Side side);

  // --- Life ---

  // The object's own active flag, regardless of its ancestors.
  bool IsActiveSelf() const { return activeSelf; }
  // True if the object and all its ancestors are active, and it is not part of a template.
  bool IsActive() const { return active; }
  void SetActive(bool on);
  bool IsTemplate() const { return isTemplate; }
  // True if the object or an ancestor will be destroyed at the end of this frame.
  bool IsPendingDestroy() const { return pendingDestroy; }

  // --- Tree ---

  Ref<SceneObject> Parent() const { return parent; }
  // It becomes the last child. Without a parent it becomes a root of its scene.
  void SetParent(Ref<SceneObject> newParent, Keep keep = Keep::WorldPose);
  // True for itself too.
  bool IsBelow(const SceneObject& ancestor) const;
  // Empty for a template.
  Ref<Scene> OwningScene() const;

  // `for (SceneObject& child : object->Children())`. The loop may add children, and remove the present one.
  ChildRange Children() const;
  size_t ChildCount() const;
  // Returns an empty reference if the index is out of range.
  Ref<SceneObject> Child(size_t index) const;
  size_t SiblingIndex() const;
  // An index past the end moves it to the end. Later siblings are searched later, and are drawn on top in the UI.
  void SetSiblingIndex(size_t index);
  void SetAsLastSibling() { SetSiblingIndex(SIZE_MAX); }
  // By a name, or by names with '/' between them.
  Ref<SceneObject> FindChild(std::string_view path) const;
  // By name at any depth: the children first, then below each of them.
  Ref<SceneObject> FindDeepChild(std::string_view childName) const;

  // --- Components: a T is a class, a base class or an interface ---

  template <class T>
  Ref<T> Add() {
    return static_cast<T*>(&Add(ClassOf<T>()));
  }
  Component& Add(ComponentClass& componentClass);
  template <class T>
  Ref<T> Get() const {
    return First<T>(Scope::Self, Inactive::Include);
  }
  template <class T>
  Ref<T> GetOrAdd() {
    const Ref<T> present = Get<T>();
    return present ? present : Add<T>();
  }
  template <class T>
  std::vector<Ref<T>> GetAll() const {
    return Every<T>(Scope::Self, Inactive::Include);
  }
  // Calls `visit(T&)` for each of them without allocating. The calls may add and destroy components.
  template <class T, class Visit>
  void ForEach(Visit visit) const {
    const ComponentIndex& index = ComponentIndex::Of<T>();
    for (size_t i = 0; i < components.size();) {
      Component* const component = components[i];
      if (void* converted = ConvertUnlessDestroyed(index, *component)) visit(*static_cast<T*>(converted));
      if (i < components.size() && components[i] == component) ++i;
    }
  }
  // Searches among descendants and ancestors start with the object itself. Descendants are searched depth first.
  template <class T>
  Ref<T> GetInChildren(Inactive inactive = Inactive::Skip) const {
    return First<T>(Scope::Below, inactive);
  }
  template <class T>
  std::vector<Ref<T>> GetAllInChildren(Inactive inactive = Inactive::Skip) const {
    return Every<T>(Scope::Below, inactive);
  }
  // Calls `visit(T&)` for each of them without allocating. The calls must not change the tree.
  template <class T, class Visit>
  void ForEachInChildren(Inactive inactive, Visit visit) const {
    Search(ComponentIndex::Of<T>(), Scope::Below, inactive, [&visit](Component&, void* converted) {
      visit(*static_cast<T*>(converted));
      return true;
    });
  }
  template <class T>
  Ref<T> GetInParents(Inactive inactive = Inactive::Skip) const {
    return First<T>(Scope::Above, inactive);
  }
  // Calls the function of this name (FieldVisitor::Function) on each component that has one; false if none has.
  bool Call(std::string_view function) const;

  // --- Pose ---

  const Vec3& LocalPosition() const { return localPosition; }
  const Quat& LocalRotation() const { return localRotation; }
  const Vec3& LocalScale() const { return localScale; }
  void SetLocalPosition(const Vec3& position);
  void SetLocalRotation(const Quat& rotation);
  void SetLocalScale(const Vec3& scale);
  void SetLocalPose(const Vec3& position, const Quat& rotation);

  const Mat4& LocalToWorld() const {
    if (moved) UpdateWorldPose();
    return localToWorld;
  }
  Mat4 WorldToLocal() const;
  Vec3 Position() const { return LocalToWorld()[3]; }
  const Quat& Rotation() const {
    if (moved) UpdateWorldPose();
    return worldRotation;
  }
  // This is an approximation if the object is sheared, which happens under a rotated parent with non-uniform scale.
  Vec3 WorldScale() const;
  void SetPosition(const Vec3& position);
  void SetRotation(const Quat& rotation);
  void SetPose(const Vec3& position, const Quat& rotation);
  // Leaves the rotation alone if `target` is its own position.
  void LookAt(const Vec3& target, const Vec3& up = Axis::Up);

  Vec3 Right() const { return Rotation() * Axis::Right; }
  Vec3 Up() const { return Rotation() * Axis::Up; }
  Vec3 Forward() const { return Rotation() * Axis::Forward; }
  Vec3 PointToWorld(const Vec3& local) const { return TransformPoint(LocalToWorld(), local); }
  Vec3 PointToLocal(const Vec3& world) const { return TransformPoint(WorldToLocal(), world); }

 private:
  friend class Scene;
  friend class TemplateReader;
  friend class TemplateWriter;
  friend class TreeCopier;
  friend class World;
  enum class Scope { Self, Below, Above };
  // Receives a component and its converted address, and returns true to continue the search.
  using Collect = std::function<bool(Component&, void*)>;

  SceneObject(std::string name, bool isTemplate) : name(std::move(name)), isTemplate(isTemplate) {}

  template <class T>
  Ref<T> First(Scope scope, Inactive inactive) const {
    Ref<T> found;
    Search(ComponentIndex::Of<T>(), scope, inactive, [&found](Component& component, void* converted) {
      found = {static_cast<T*>(converted), component.Identity()};
      return false;
    });
    return found;
  }
  template <class T>
  std::vector<Ref<T>> Every(Scope scope, Inactive inactive) const {
    std::vector<Ref<T>> found;
    Search(ComponentIndex::Of<T>(), scope, inactive, [&found](Component& component, void* converted) {
      found.emplace_back(static_cast<T*>(converted), component.Identity());
      return true;
    });
    return found;
  }
  void Search(const ComponentIndex& index, Scope scope, Inactive inactive, const Collect& collect) const;
  void* ConvertUnlessDestroyed(const ComponentIndex& index, Component& component) const;
  bool SearchSelf(const ComponentIndex& index, const Collect& collect) const;
  bool SearchBelow(const ComponentIndex& index, Inactive inactive, const Collect& collect) const;
  bool IsSwitchedOnAllTheWay() const;

  Component& Attach(ComponentClass& componentClass);
  RecycledVector<SceneObject*>* Siblings() const;
  void Link(SceneObject* newParent, Scene* newScene);
  void Unlink();
  void UpdateActive();
  void SpreadActive(std::vector<Component*>& changed);
  void PropagatePendingDestroy();
  void Tell(void (Component::*hook)()) const;
  void TellAllBelow(void (Component::*hook)()) const;

  void MarkMoved() {
    if (!moved) SpreadMoved();
  }
  void SpreadMoved();
  void UpdateWorldPose() const;

  SceneObject* parent = nullptr;
  Scene* scene = nullptr;  // of a root
  RecycledVector<SceneObject*> children;
  RecycledVector<Component*> components;

  Vec3 localPosition;
  Quat localRotation;
  Vec3 localScale{1, 1, 1};
  mutable Mat4 localToWorld;
  mutable Quat worldRotation;
  mutable bool moved = true;  // the two above are stale; then so are those of all below

  uint8_t layer = 0;
  Side side = Side::Inherited;
  const bool isTemplate;
  bool watchesMoves = false;
  bool activeSelf = true;
  bool active = false;
  bool pendingDestroySelf = false;
  bool pendingDestroy = false;
  bool ending = false;
};

class SceneObject::ChildRange {
 public:
  explicit ChildRange(const RecycledVector<SceneObject*>& children) : children(&children) { Settle(); }

  ChildRange begin() const { return *this; }
  std::default_sentinel_t end() const { return {}; }
  bool operator==(std::default_sentinel_t) const { return !present; }
  SceneObject& operator*() const { return *present; }
  ChildRange& operator++() {
    if (index < children->size() && (*children)[index] == present) ++index;
    Settle();
    return *this;
  }

 private:
  void Settle() {
    while (index < children->size() && (*children)[index]->pendingDestroySelf) ++index;
    present = index < children->size() ? (*children)[index] : nullptr;
  }

  const RecycledVector<SceneObject*>* children;
  size_t index = 0;
  SceneObject* present = nullptr;
};

inline SceneObject::ChildRange SceneObject::Children() const { return ChildRange(children); }

// Destroys it at the end of the frame, with all components and children. An empty reference is ignored.
void Destroy(Ref<SceneObject> object);
void Destroy(Ref<Component> component);
// Destroys it at once. The memory stays valid until the end of the frame, so a component may destroy itself.
void DestroyNow(Ref<SceneObject> object);
void DestroyNow(Ref<Component> component);

}  // namespace Qel
