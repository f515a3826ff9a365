/*
 * Obtains the catalogue that the server's hash file names at the moment. Prepare returns the
 * edition in memory while it counts as ready; otherwise PrepareInternal fetches the hash and looks
 * in memory, in the cache folder and on the server, in that order. A file from either place must
 * have that hash before it is opened. Editions are shared and constant, so a caller can go on with
 * an old one after a newer one has come.
 */
#include "assets/groups/CatalogInstance.h"

#include <system_error>

#include "assets/groups/WebRequestUtility.h"
#include "engine/base/Log.h"
#include "engine/crypto/Digest.h"
#include "engine/storage/Files.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

using Current = CatalogInstance::Current;

// A line end after the hash would make the comparisons fail. For " ab12\n" the first match is at 1
// and the last at 4, which leaves the 4 characters ab12.
std::string Trimmed(const std::string& text) {
  constexpr std::string_view Space = " \t\n\v\f\r";
  const size_t first = text.find_first_not_of(Space);
  return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(Space) - first + 1);
}

Current Open(const std::string& hash, ByteView file, ByteView key) {
  return std::make_shared<const CatalogInstance::Edition>(hash, AssetCatalog::FromFile(file, key));
}

// The local copy only saves a download, so a disk error is not fatal.
Current OpenCopy(const std::filesystem::path& folder, const std::string& hash, ByteView key) {
  try {
    if (ReadFile(folder / CatalogHashFileName) != ToBytes(hash)) return nullptr;
    const std::optional<Bytes> file = ReadFile(folder / CatalogFileName);
    return file && Sha256Hex(*file) == hash ? Open(hash, *file, key) : nullptr;
  } catch (const std::system_error& error) {
    Log::Warning("{}", error.what());
    return nullptr;
  }
}

void KeepCopy(const std::filesystem::path& folder, const std::string& hash, ByteView file) {
  try {
    ReplaceFile(folder / CatalogFileName, file);
    // Written last: if the run stops in between, the old hash stays beside the new catalogue, and
    // OpenCopy refuses the pair.
    ReplaceFile(folder / CatalogHashFileName, AsBytes(hash));
  } catch (const std::system_error& error) {
    Log::Warning("{}", error.what());
  }
}

}  // namespace

Task<Current> CatalogInstance::Prepare() {
  if (isReady) co_return current;
  // A finished task is replaced, whether it failed or not, so a failure doesn't stick to later
  // calls.
  if (prepareTask.IsDone()) prepareTask = PrepareInternal().EndWith(this);
  co_return co_await prepareTask;
}

Task<Current> CatalogInstance::PrepareInternal() {
  Current edition = std::exchange(current, nullptr);  // stays null if this fails
  const std::string uri = uriPrefix + std::string(CatalogHashFileName);
  const std::string hash = Trimmed(co_await WebRequestUtility::GetText(uri));
  Log::Info("Catalog hash is downloaded from {} : {:.100}", uri, hash);

  if (!edition || edition->hash != hash) edition = co_await ReadCached(hash);
  if (!edition) edition = co_await Download(hash);
  current = edition;
  isReady = true;
  co_return edition;
}

Task<Current> CatalogInstance::ReadCached(std::string hash) {
  const Current edition = co_await RunJob(
      [folder = cacheFolder, hash, key = key] { return OpenCopy(folder, hash, key); }, JobOrder::OneAtATime);
  const std::string path = cacheFolder / CatalogFileName;
  if (edition) Log::Info("AssetCatalog is loaded from cache. (Path={}, Hash={})", path, hash);
  co_return edition;
}

Task<Current> CatalogInstance::Download(std::string hash) {
  const std::string uri = uriPrefix + std::string(CatalogFileName);
  Bytes file = co_await WebRequestUtility::GetBytes(uri);
  auto take = [folder = cacheFolder, hash, key = key, file = std::move(file)] {
    // Hash and catalogue come from two requests, so a new release between them also ends up here.
    if (const std::string actual = Sha256Hex(file); actual != hash) {
      throw CatalogError(
          fmt::format("Remote catalog hash and downloaded catalog hash are different. ({:.100}/={})", hash, actual));
    }
    // Opened before it is kept, so a file that can't be read as a catalogue doesn't get into the
    // folder.
    const Current edition = Open(hash, file, key);
    KeepCopy(folder, hash, file);
    return edition;
  };
  const Current edition = co_await RunJob(std::move(take), JobOrder::OneAtATime);
  Log::Info("AssetCatalog is downloaded from {}. (Hash={})", uri, hash);
  co_return edition;
}

}  // namespace Qel
