/*
 * Keeps the profile's values in memory as JSON and writes them back as a whole. The constructor
 * reads them, Set and Remove mark a change, and Save or OnDestroy hands the text to
 * ReplaceFileAsync. A file that can't be parsed is set aside, while one that can't be read blocks
 * writing for the whole run.
 */
#include "engine/storage/Preferences.h"

#include <system_error>

#include "engine/base/Log.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

Json::Members ReadMembers(const std::filesystem::path& path) {
  try {
    const std::optional<Bytes> content = ReadFile(path);
    return content ? Json::Parse(AsText(*content)).AsObject() : Json::Members();
  } catch (const JsonError& error) {
    SetAsideDamagedFile(path, error.what());
    return {};
  }
}

}  // namespace

Preferences::Preferences() : path(Folders::Data() / "preferences.json") {
  try {
    values = ReadMembers(path);
  } catch (const std::system_error& error) {
    unreadable = true;
    Log::Warning("{}; this run starts from the defaults and leaves the file alone", error.what());
  }
}

std::string Preferences::GetText(std::string_view key, std::string_view fallback) const {
  const Json* value = values.Find(key);
  return value && value->IsText() ? value->AsText() : std::string(fallback);
}

int64_t Preferences::GetInteger(std::string_view key, int64_t fallback) const {
  try {
    return Has(key) ? values.At(key).AsInteger() : fallback;
  } catch (const JsonError&) {
    return fallback;
  }
}

void Preferences::Set(std::string_view key, Json value) {
  // Setting the same value again causes no write.
  if (const Json* present = values.Find(key); present && *present == value) return;
  values.Set(key, std::move(value));
  changed = true;
}

void Preferences::Remove(std::string_view key) {
  Json::Members members = values.AsObject();
  changed |= std::erase_if(members, [key](const Json::Member& member) { return member.name == key; }) > 0;
  values = std::move(members);
}

Task<> Preferences::Save() {
  // Clears the mark before the write, so that a change made during it counts for the next Save.
  // Without a new change, Save still waits for a write that another call began.
  if (std::exchange(changed, false)) writing = Write();
  co_await Task(writing);
}

Task<> Preferences::Write() {
  try {
    if (unreadable) throw std::runtime_error(path.string() + " could not be read, and is not overwritten");
    co_await ReplaceFileAsync(path, ToBytes(values.ToPrettyText()));
  } catch (const std::exception&) {
    // The values are not on the disk, so the next Save tries again.
    changed = true;
    throw;
  }
}

void Preferences::OnDestroy() {
  // The job owns its path and text, so it may outlast this object.
  if (changed && !unreadable) ReplaceFileAsync(path, ToBytes(values.ToPrettyText())).Ignore();
}

}  // namespace Qel
