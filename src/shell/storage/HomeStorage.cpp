#include "shell/storage/HomeStorage.h"

#include <map>

#include "core/StoragePassword.h"
#include "engine/base/Log.h"
#include "engine/crypto/Cipher.h"
#include "engine/object/Service.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/task/Jobs.h"

namespace Qel::HomeStorage {
namespace {

namespace fs = std::filesystem;

// The files that could not be read. They may hold the only key to an account, readable by another build or after a
// transient error, so they stay where they are until a write needs their name.
struct UnreadFiles : Service<UnreadFiles> {
  std::map<fs::path, std::string> reasons;
};

void NoteUnread(const fs::path& path, const std::string& reason) {
  Log::Warning("{} can't be read: {}", path.string(), reason);
  UnreadFiles::I()->reasons[path] = reason;
}

}  // namespace

fs::path PathOf(std::string_view key) { return Folders::Data() / "HOME_DATA" / key; }

Task<> SaveString(fs::path filePath, std::string content) {
  auto& reasons = UnreadFiles::I()->reasons;
  if (reasons.contains(filePath)) SetAsideDamagedFile(filePath, reasons.at(filePath));
  reasons.erase(filePath);  // only now, so that after a failure above the next write doesn't overwrite it either
  co_await ReplaceFileAsync(filePath, EncryptWithPassword(AsBytes(content), StoragePassword()));
}

Task<std::optional<std::string>> LoadString(fs::path filePath) {
  try {
    const std::optional<Bytes> file = co_await ReadFileAsync(filePath);
    UnreadFiles::I()->reasons.erase(filePath);
    if (file) co_return std::string(AsText(DecryptWithPassword(*file, StoragePassword())));
  } catch (const std::exception& error) {
    NoteUnread(filePath, error.what());
  }
  co_return std::nullopt;
}

Task<std::optional<Json>> LoadJson(fs::path filePath) {
  const std::optional<std::string> text = co_await LoadString(filePath);
  if (!text) co_return std::nullopt;
  try {
    co_return Json(Json::Parse(*text).AsObject());
  } catch (const JsonError&) {
    NoteUnread(filePath, "it holds no record");  // the error's own text could quote the secret
  }
  co_return std::nullopt;
}

void RemoveFile(const fs::path& filePath) {
  const auto remove = [filePath] {
    std::error_code ignored;
    fs::remove(filePath, ignored);
  };
  UnreadFiles::I()->reasons.erase(filePath);
  remove();
  RunJob(remove, JobOrder::OneAtATime).Ignore();  // a pending write would recreate the file
}

}  // namespace Qel::HomeStorage
