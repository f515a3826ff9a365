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

// One behaviour of a scene object, which owns it. A class takes part in the steps that it overrides; what a step
// throws is logged with the object's path, and the frame goes on. No step of a template's component ever runs.
class Component : public Object {
 public:
  // Classes take their steps by this number, then by name. Hide it in a class whose place matters.
  static constexpr int StepOrder = 0;

  // Names the fields that templates store and copies take over (engine/fields/Fields.h).
  virtual void Fields(FieldVisitor&) {}

  virtual void FixedStep() {}
  virtual void FrameStep() {}
  virtual void AfterAnimationStep() {}
  virtual void LateStep() {}
  // The object's world pose has changed since it was last read. Only take note: the scene must not change in here.
  virtual void OnMoved() {}

  // The component's own switch.
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on);
  // Enabled on an active object: between OnEnable and OnDisable.
  bool IsActiveAndEnabled() const { return awake; }
  // Destroyed at the end of this frame: it runs on until then, but no search finds it.
  bool IsDoomed() const { return doomed; }

  // Takes the routine's first step at once. The task tells its end; cancelling the task stops it.
  Task<> Run(Routine routine, WhileInactive whileInactive = WhileInactive::Stop);
  // Calls the function that Fields has given this name; false if there is none.
  bool Call(std::string_view function);

  ComponentClass& Class() const { return *componentClass; }
  std::string Describe() const override;

  Ref<SceneObject> object;  // set after the constructor. A Ref, as a task of this component may outlive the object

 protected:
  // Once, when its object is first active: inside Add or Instantiate, with stored fields read.
  virtual void OnCreate() {}
  virtual void OnEnable() {}
  // Once, before its first step of any kind, so it sees what was set after Add.
  virtual void OnStart() {}
  virtual void OnDisable() {}
  // OnDestroy, from Object, comes only after an OnCreate.

  // These two, and OnMoved, reach only a component that is active and enabled.
  // The object has got another parent or side, or one above it has; or it has another layer.
  virtual void OnHierarchyChanged() {}
  // A child was added, removed, doomed, moved among its siblings, or switched on or off.
  virtual void OnChildrenChanged() {}

  // Before OnCreate and after OnDestroy: for a base such as Singleton, so that no subclass has to call a base step.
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
  // Each does what the component's state calls for, which may be nothing.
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
  bool doomedItself = false;
  bool doomed = false;  // itself, or with its object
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
