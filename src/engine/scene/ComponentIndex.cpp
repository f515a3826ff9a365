#include "engine/scene/ComponentIndex.h"

#include <algorithm>

namespace Qel {

std::vector<ComponentIndex*>& ComponentIndex::Indexes() {
  // The first index holds every component. Later indexes are filled from it.
  static auto* indexes =
      new std::vector{new ComponentIndex([](Component& component) -> void* { return &component; }, 0)};
  return *indexes;
}

const std::vector<ComponentIndex*>& ComponentIndex::All() { return Indexes(); }

ComponentIndex& ComponentIndex::Make(Cast cast) {
  ComponentIndex& index = *Indexes().emplace_back(new ComponentIndex(cast, Indexes().size()));
  for (const Entry& entry : Indexes().front()->entries) {
    if (entry.component && index.Convert(*entry.component)) index.Insert(*entry.component);
  }
  return index;
}

void ComponentIndex::Insert(Component& component) {
  entries.push_back({&component, Convert(component), component.activation});
}

void ComponentIndex::Remove(const Component& component) {
  std::ranges::lower_bound(entries, component.activation, {}, &Entry::activation)->component = nullptr;
  // A few gaps cost less than compacting the list.
  if (++gaps * 2 < entries.size() || walks > 0) return;
  std::erase_if(entries, [](const Entry& entry) { return !entry.component; });
  gaps = 0;
}

}  // namespace Qel
