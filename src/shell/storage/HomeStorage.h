#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "engine/fields/Fields.h"
#include "engine/task/Task.h"

// Small records in encrypted files of the profile. Reads, writes and removals take effect in the order of the calls,
// and a file is replaced whole or not at all.
namespace Qel::HomeStorage {

// A record that names its file: `static constexpr std::string_view Key = "USER_CODE";`
template <class T>
concept LocalData = Record<T> && std::convertible_to<decltype(T::Key), std::string_view>;

std::filesystem::path PathOf(std::string_view key);

// Fails if the text could not be written. An existing file that failed to load is set aside, not overwritten.
Task<> SaveString(std::filesystem::path filePath, std::string content);
// Never fails. Returns nothing if the file is missing or unreadable; the latter is logged.
Task<std::optional<std::string>> LoadString(std::filesystem::path filePath);
// The same for a text that must be a JSON object.
Task<std::optional<Json>> LoadJson(std::filesystem::path filePath);
// A file that can't be removed stays.
void RemoveFile(const std::filesystem::path& filePath);

template <LocalData T>
Task<> SaveObject(const T& record) {
  return SaveString(PathOf(T::Key), ToJson(record).ToText());
}

// Returns `record` with the fields that its file names overwritten. Never fails.
template <LocalData T>
Task<T> LoadObject(T record = {}) {
  const std::optional<Json> json = co_await LoadJson(PathOf(T::Key));
  if (json) FromJson(*json, record, std::string(T::Key));
  co_return record;
}

template <LocalData T>
void RemoveObjectFile() {
  RemoveFile(PathOf(T::Key));
}

}  // namespace Qel::HomeStorage
