/*
 * Keeps each catalogue's Store as an encrypted file under the data folder. Changes are queued as
 * jobs that run one at a time, while Read looks at the disk at once and may still find a file
 * whose removal is waiting.
 */
#include "online/masterdata/LocalCopy.h"

#include <utility>

#include "core/StoragePassword.h"
#include "engine/crypto/Cipher.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/task/Jobs.h"

namespace Qel::LocalCopy {

std::filesystem::path PathOf(std::string_view name) { return Folders::Data() / "MASTER_DATA" / name; }

std::optional<Bytes> Read(std::string_view name) {
  const std::optional<Bytes> file = ReadFile(PathOf(name));
  if (!file) return std::nullopt;
  return DecryptWithPassword(*file, StoragePassword());
}

void Write(std::string_view name, Bytes store) {
  // The job owns its path and bytes, since the view `name` may be gone when it runs.
  auto write = [path = PathOf(name), store = std::move(store)] {
    ReplaceFile(path, EncryptWithPassword(store, StoragePassword()));
  };
  RunJob(std::move(write), JobOrder::OneAtATime).Ignore();
}

void Remove(std::string_view name) {
  RunJob([path = PathOf(name)] { std::filesystem::remove(path); }, JobOrder::OneAtATime).Ignore();
}

}  // namespace Qel::LocalCopy
