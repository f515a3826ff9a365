/*
 * Turns single JSON values into preference texts and back, so that a text that can't be parsed
 * costs the caller that one key and nothing else.
 */
#include "shell/storage/LocalSaveData.h"

#include "engine/base/Log.h"
#include "engine/storage/Preferences.h"

namespace Qel {

std::optional<Json> ReadFromPreferences(std::string_view key) {
  const std::string text = Preferences::I()->GetText(key);
  try {
    if (!text.empty()) return Json::Parse(text);
  } catch (const JsonError& error) {
    Log::Warning("the preference \"{}\" can't be read, so its defaults hold: {}", key, error.what());
  }
  return std::nullopt;
}

void WriteToPreferences(std::string_view key, const Json& json) {
  Preferences::I()->SetText(key, json.ToText());
  // SetText must come first, so that this save includes it.
  Preferences::I()->Save().Ignore();
}

}  // namespace Qel
