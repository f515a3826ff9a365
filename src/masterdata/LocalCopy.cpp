/*
 * Keeps encrypted files in the MASTER_DATA folder. All three operations queue with the same job
 * order, so a Read called after a Write of that name finds the new file.
 */
#include "masterdata/LocalCopy.h"

#include <utility>

#include "core/StoragePassword.h"
#include "engine/crypto/Cipher.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/task/Jobs.h"

namespace Qel::LocalCopy {

std::filesystem::path PathOf(std::string_view name) { return Folders::Data() / "MASTER_DATA" / name; }

Task<std::optional<Bytes>> Read(std::string_view name) {
  // The path is built before the job starts, because `name` is only a view and may not outlive the
  // call.
  const auto read = [path = PathOf(name)] {
    std::optional<Bytes> file = ReadFile(path);
    if (file) file = DecryptWithPassword(*file, StoragePassword());
    return file;
  };
  return RunJob(read, JobOrder::OneAtATime);
}

void Write(std::string_view name, Bytes store) {
  auto write = [path = PathOf(name), store = std::move(store)] {
    ReplaceFile(path, EncryptWithPassword(store, StoragePassword()));
  };
  RunJob(std::move(write), JobOrder::OneAtATime).Ignore();
}

void Remove(std::string_view name) {
  RunJob([path = PathOf(name)] { std::filesystem::remove(path); }, JobOrder::OneAtATime).Ignore();
}

}  // namespace Qel::LocalCopy
