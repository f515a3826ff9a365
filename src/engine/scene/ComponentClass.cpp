/*
 * Keeps the registry of component classes and runs the frame's steps over their running
 * components. A new class registers its name and waits as a newcomer until RunStep sorts it into
 * the list of each step that it has. Components enter and leave `running` as they start, wake and
 * sleep, and leave gaps that are closed only before a loop. Fields, functions and index offsets
 * are learned from one sample component and then serve the whole class.
 */
#include "engine/scene/ComponentClass.h"

#include <algorithm>
#include <tuple>

#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/scene/ComponentIndex.h"

namespace Qel {
namespace {

struct Classes {
  TextMap<ComponentClass*> byName;
  std::array<std::vector<ComponentClass*>, ComponentClass::StepCount> byStep;
  // A step may create the first component of a class while RunStep walks a list in `byStep`;
  // inserting there at once would invalidate that walk.
  std::vector<ComponentClass*> newcomers;  // added to `byStep` between two steps
};

Classes& TheClasses() {
  // Created on first use, so classes can register during static initialisation in any order of
  // files, and never deleted.
  static auto* classes = new Classes;
  return *classes;
}

}  // namespace

ComponentClass::ComponentClass(const std::type_info& type, int stepOrder, Component* (*make)(),
                               std::array<StepLoop, StepCount> stepLoops, bool watchesMoves)
    : name(TypeName(type)),
      make(make),
      watchesMoves(watchesMoves),
      stepOrder(stepOrder),
      stepLoops(stepLoops),
      hasSteps(std::ranges::any_of(stepLoops, std::identity())) {
  // The first class keeps the name, as emplace doesn't replace an entry.
  if (!TheClasses().byName.emplace(name, this).second) {
    Log::Warning("two component classes are named {}: templates may get either", name);
  }
  TheClasses().newcomers.push_back(this);
}

ComponentClass* ComponentClass::Named(std::string_view name) {
  const auto found = TheClasses().byName.find(name);
  return found == TheClasses().byName.end() ? nullptr : found->second;
}

void ComponentClass::RunStep(Step step) {
  Classes& classes = TheClasses();
  const auto place = [](const ComponentClass* each) { return std::tie(each->stepOrder, each->name); };
  for (ComponentClass* newcomer : classes.newcomers) {
    for (size_t i = 0; i < StepCount; ++i) {
      auto& list = classes.byStep[i];
      // The lists stay sorted by step order, then name: a class with order -1 goes before all
      // those with 0.
      if (newcomer->stepLoops[i]) list.insert(std::ranges::upper_bound(list, place(newcomer), {}, place), newcomer);
    }
  }
  classes.newcomers.clear();

  for (ComponentClass* each : classes.byStep[static_cast<size_t>(step)]) {
    if (each->gaps > 0) each->CloseGaps();
    if (!each->running.empty()) each->stepLoops[static_cast<size_t>(step)](*each);
  }
}

void ComponentClass::ReportFailure(const Component& component) { Log::Failure(component.Describe()); }

void ComponentClass::StartRunning(Component& component) {
  if (!hasSteps || component.runningAt != Component::NotRunning) return;
  component.runningAt = static_cast<uint32_t>(running.size());
  running.push_back(&component);
}

void ComponentClass::StopRunning(Component& component) {
  if (component.runningAt == Component::NotRunning) return;
  // The slot is nulled rather than erased, so the other components keep their `runningAt` and a
  // loop in progress skips it without missing a neighbour.
  running[std::exchange(component.runningAt, Component::NotRunning)] = nullptr;
  ++gaps;
}

void ComponentClass::CloseGaps() {
  // A few gaps cost less than compacting the list.
  if (gaps * 4 < running.size()) return;
  std::erase(running, nullptr);
  // Every entry may have shifted, and StopRunning relies on `runningAt` to find the right slot.
  for (uint32_t i = 0; i < running.size(); ++i) running[i]->runningAt = i;
  gaps = 0;
}

const std::vector<ComponentClass::StoredField>& ComponentClass::StoredFields(const Component& sample) {
  if (!fieldsKnown) LearnFields(sample);
  return storedFields;
}

const std::vector<ComponentClass::NamedFunction>& ComponentClass::Functions(const Component& sample) {
  if (!fieldsKnown) LearnFields(sample);
  return functions;
}

void ComponentClass::LearnFields(const Component& sample) {
  struct Learner final : FieldVisitor {
    Learner(ComponentClass& learning, const Component& sample) : learning(learning), sample(sample) {}
    void Field(const char*, void* field, const FieldType& type) override {
      // A field's distance from the start of the component is the same in each instance of the
      // class, so the sample's addresses serve for all.
      learning.storedFields.push_back({static_cast<char*>(field) - reinterpret_cast<const char*>(&sample), &type});
    }
    void Callable(const char* name, std::function<void(Object&)> call) override {
      learning.functions.push_back({name, std::move(call)});
    }
    ComponentClass& learning;
    const Component& sample;
  } learner(*this, sample);
  // Fields isn't const as it also serves for reading values in; the learner only notes addresses
  // and functions.
  const_cast<Component&>(sample).Fields(learner);
  fieldsKnown = true;
}

ptrdiff_t ComponentClass::OffsetFor(const ComponentIndex& index, Component& sample) {
  if (index.number >= offsets.size()) Indexes(sample);
  return offsets[index.number];
}

const std::vector<ComponentIndex*>& ComponentClass::Indexes(Component& sample) {
  const std::vector<ComponentIndex*>& all = ComponentIndex::All();
  // An index's number is its place in All(), so `offsets` grows in that order. Indexes made since
  // the last call are added here, with one cast each per class.
  while (offsets.size() < all.size()) {
    ComponentIndex* index = all[offsets.size()];
    void* part = index->cast(sample);
    offsets.push_back(part ? static_cast<char*>(part) - reinterpret_cast<char*>(&sample) : NotOfType);
    if (part) indexes.push_back(index);
  }
  return indexes;
}

}  // namespace Qel
