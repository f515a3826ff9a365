#pragma once

#include <concepts>
#include <string_view>

#include "engine/object/Ref.h"
#include "engine/scene/ComponentClass.h"
#include "engine/task/Task.h"

namespace Qel {

class FieldVisitor;
class Routine;
class SceneObject;

// What becomes of a routine while its object is inactive.
enum class WhileInactive { Stop, Pause };

// A behaviour attached to a scene object, which owns it. The engine calls the steps (such as OnCreate and OnStart) that
// a class overrides. An exception from a step is logged with the object's path, and the frame continues. The components
// of a template never run.
class Component : public Object {
 public:
  // Classes run their steps in the order of this number, then by name. Redeclare it in a class whose order matters.
  static constexpr int StepOrder = 0;

  // Lists the fields that are stored in templates and copied by Instantiate (engine/fields/Fields.h).
  virtual void Fields(FieldVisitor&) {}

  virtual void FixedStep() {}
  virtual void FrameStep() {}
  virtual void AfterAnimationStep() {}
  virtual void LateStep() {}
  // Called when the object's world pose has changed since it was last read. It must not change the scene.
  virtual void OnMoved() {}

  // The component's own enabled flag, regardless of whether its object is active.
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on);
  // Enabled on an active object: between OnEnable and OnDisable.
  bool IsActiveAndEnabled() const { return awake; }
  // True if it will be destroyed at the end of this frame. It keeps running until then, but searches skip it.
  bool IsPendingDestroy() const { return pendingDestroy; }

  // Starts a routine and runs its first step at once. The task completes when the routine ends, and cancelling the task
  // stops the routine.
  Task<> Run(Routine routine, WhileInactive whileInactive = WhileInactive::Stop);
  // Calls the function that Fields has given this name; false if there is none.
  bool Call(std::string_view function);

  ComponentClass& Class() const { return *componentClass; }
  std::string Describe() const override;

  Ref<SceneObject> object;  // set after the constructor. A Ref, as a task of this component may outlive the object

 protected:
  // Called once, when its object first becomes active (inside Add or Instantiate), after the stored fields are read.
  virtual void OnCreate() {}
  virtual void OnEnable() {}
  // Called once, before the component's first update of any kind, so it sees the values that were set after Add.
  virtual void OnStart() {}
  virtual void OnDisable() {}
  // OnDestroy, from Object, comes only after an OnCreate.

  // These two, and OnMoved, are called only on an active and enabled component. This one is called when the parent or
  // side of the object or of an ancestor changes, or when the object's layer changes.
  virtual void OnHierarchyChanged() {}
  // Called when a child is added, removed, marked for destruction, reordered, activated or deactivated.
  virtual void OnChildrenChanged() {}

  // Called before OnCreate and after OnDestroy. They are for a base class such as Singleton, so that its subclasses
  // need not call the base's steps.
  virtual void Claim() {}
  virtual void Unclaim() {}

 private:
  friend class ComponentClass;
  friend class ComponentIndex;
  friend class RoutineRunner;
  friend class SceneObject;
  friend class TreeCopier;
  friend class World;
  static constexpr uint32_t NotRunning = ~0u;

  void Guarded(void (Component::*step)());
  void EnterIndexes();
  void LeaveIndexes();
  // Each of these checks the component's state first, and does nothing if it doesn't apply.
  void Wake();
  void Start();
  void Sleep();
  void NotifyDestroy();

  ComponentClass* componentClass = nullptr;
  uint64_t activation = 0;  // counts up through all components as their objects become active; 0 while inactive
  int64_t enabledInFrame = 0;
  uint32_t runningAt = NotRunning;
  bool enabled = true;
  bool created = false;
  bool awake = false;
  bool started = false;
  bool pendingDestroySelf = false;
  bool pendingDestroy = false;  // itself, or with its object
  bool ending = false;
};

namespace Detail {

// The loop is compiled for T, so that the call is direct; a step that is not public is reached through the base.
#define QEL_STEP_LOOP(Function)                                                                                      \
  []() -> ComponentClass::StepLoop {                                                                                 \
    if constexpr (!requires { &T::Function; }) {                                                                     \
      return [](ComponentClass& self) { self.ForEachRunning([](Component& c) { c.Function(); }); };                  \
    } else if constexpr (!std::same_as<decltype(&T::Function), void (Component::*)()>) {                             \
      return                                                                                                         \
          [](ComponentClass& self) { self.ForEachRunning([](Component& c) { static_cast<T&>(c).T::Function(); }); }; \
    } else {                                                                                                         \
      return nullptr;                                                                                                \
    }                                                                                                                \
  }()

template <class T>
ComponentClass* MakeClass() {
  constexpr bool IgnoresMoves = requires {
    { &T::OnMoved } -> std::same_as<void (Component::*)()>;
  };
  return new ComponentClass(
      typeid(T), T::StepOrder, []() -> Component* { return new T; },
      {QEL_STEP_LOOP(FixedStep), QEL_STEP_LOOP(FrameStep), QEL_STEP_LOOP(AfterAnimationStep), QEL_STEP_LOOP(LateStep)},
      !IgnoresMoves);
}
#undef QEL_STEP_LOOP

}  // namespace Detail

template <std::derived_from<Component> T>
ComponentClass& ClassOf() {
  static ComponentClass* const known = Detail::MakeClass<T>();
  return *known;
}

// Lets templates name these classes. One line in their .cpp file: `const Registered<Lamp> registered;`
template <class... T>
struct Registered {
  Registered() { (ClassOf<T>(), ...); }
};

}  // namespace Qel
