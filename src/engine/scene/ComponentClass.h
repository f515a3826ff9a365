#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "engine/object/Object.h"

namespace Qel {

class Component;
class ComponentIndex;
struct FieldType;

// The steps that come every frame.
enum class Step { Fixed, Frame, AfterAnimation, Late };

// The run-time type information of a concrete component class. ClassOf<T> in Component.h creates it on first use.
class ComponentClass {
 public:
  using StepLoop = void (*)(ComponentClass&);
  static constexpr size_t StepCount = static_cast<size_t>(Step::Late) + 1;
  static constexpr ptrdiff_t NotOfType = std::numeric_limits<ptrdiff_t>::min();

  struct StoredField {
    ptrdiff_t offset;  // from the Component
    const FieldType* type;
  };
  struct NamedFunction {
    std::string name;
    std::function<void(Object&)> call;
  };

  ComponentClass(const std::type_info& type, int stepOrder, Component* (*make)(),
                 std::array<StepLoop, StepCount> stepLoops, bool watchesMoves);

  // Returns null if no class is registered under this name.
  static ComponentClass* Named(std::string_view name);
  // Runs a step of all components, class by class.
  static void RunStep(Step step);

  // Calls a step on all components of this class. The calls may create, disable or destroy components; new ones are
  // first visited by the next loop.
  template <class Call>
  void ForEachRunning(Call call) {
    const size_t count = running.size();
    for (size_t i = 0; i < count; ++i) {
      Component* component = running[i];
      if (!component) continue;
      try {
        call(*component);
      } catch (...) {
        ReportFailure(*component);
      }
    }
  }
  static void ReportFailure(const Component& component);

  // Each of these inspects `sample` on the first call and caches the result.
  const std::vector<StoredField>& StoredFields(const Component& sample);
  const std::vector<NamedFunction>& Functions(const Component& sample);
  // Returns the byte offset from a component of this class to its base of the index's type, or NotOfType.
  ptrdiff_t OffsetFor(const ComponentIndex& index, Component& sample);
  // Returns the indexes that list the components of this class.
  const std::vector<ComponentIndex*>& Indexes(Component& sample);

  const std::string name;
  Component* (*const make)();
  const bool watchesMoves;

 private:
  friend class Component;
  void StartRunning(Component& component);
  void StopRunning(Component& component);
  void CloseGaps();
  void LearnFields(const Component& sample);

  const int stepOrder;
  const std::array<StepLoop, StepCount> stepLoops;  // null where the class has no such step
  const bool hasSteps;

  std::vector<Component*> running;  // enabled, active and started; with gaps
  size_t gaps = 0;

  bool fieldsKnown = false;
  std::vector<StoredField> storedFields;
  std::vector<NamedFunction> functions;
  std::vector<ptrdiff_t> offsets;  // by the number of the index
  std::vector<ComponentIndex*> indexes;
};

}  // namespace Qel
