#pragma once

#include <concepts>
#include <vector>

#include "engine/base/Finally.h"
#include "engine/scene/Component.h"

namespace Qel {

// Lists the components of one class, base class or interface on active objects, in the order in which they became
// active. An index is built on the first search for its type and then kept up to date. Use it through Search.h.
class ComponentIndex {
 public:
  template <class T>
  static ComponentIndex& Of() {
    static ComponentIndex& index = Make([](Component& component) -> void* { return dynamic_cast<T*>(&component); });
    return index;
  }
  static const std::vector<ComponentIndex*>& All();

  // Converts `component` to this index's type, or returns null. It is a dynamic_cast that costs one table look-up.
  void* Convert(Component& component) const {
    const ptrdiff_t offset = component.Class().OffsetFor(*this, component);
    return offset == ComponentClass::NotOfType ? nullptr : reinterpret_cast<char*>(&component) + offset;
  }

  // Calls `visit(component, converted)` until it returns false. The calls may create or destroy components; new ones
  // are not visited.
  template <class Visit>
  void Walk(Visit visit) {
    ++walks;
    const Finally walked([this] { --walks; });
    for (size_t i = 0, count = entries.size(); i < count; ++i) {
      const Entry entry = entries[i];
      if (entry.component && !visit(*entry.component, entry.converted)) return;
    }
  }

  static int64_t EnabledInFrame(const Component& component) { return component.enabledInFrame; }

 private:
  friend class Component;
  friend class ComponentClass;
  using Cast = void* (*)(Component&);
  struct Entry {
    Component* component;  // null in a gap
    void* converted;
    uint64_t activation;
  };

  ComponentIndex(Cast cast, size_t number) : cast(cast), number(number) {}
  static ComponentIndex& Make(Cast cast);
  static std::vector<ComponentIndex*>& Indexes();
  void Insert(Component& component);
  void Remove(const Component& component);

  const Cast cast;
  const size_t number;
  std::vector<Entry> entries;
  size_t gaps = 0;
  int walks = 0;
};

}  // namespace Qel
