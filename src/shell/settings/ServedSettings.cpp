#include "shell/settings/ServedSettings.h"

#include <algorithm>

namespace Qel {
namespace {

std::vector<const ServedSettingsEntry*>& Entries() {
  // Never destroyed: at exit, the entries of other libraries may be destroyed after this library's statics.
  static auto& entries = *new std::vector<const ServedSettingsEntry*>;
  return entries;
}

}  // namespace

ServedSettingsEntry::ServedSettingsEntry(std::type_index type, std::string path, Load load)
    : type(type), path(std::move(path)), load(load) {
  Entries().insert(std::ranges::upper_bound(Entries(), this->path, {}, &ServedSettingsEntry::path), this);
}

ServedSettingsEntry::~ServedSettingsEntry() { std::erase(Entries(), this); }

const std::vector<const ServedSettingsEntry*>& ServedSettingsEntry::All() { return Entries(); }

}  // namespace Qel
