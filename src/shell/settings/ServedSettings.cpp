#include "shell/settings/ServedSettings.h"

#include <algorithm>

namespace Qel {
namespace {

std::vector<const ServedSettingsEntry*>& Entries() {
  static std::vector<const ServedSettingsEntry*> entries;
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
