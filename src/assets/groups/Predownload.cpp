/*
 * Fetches the predownload set in batches and then records the catalogue's hash. A record equal to
 * the current hash lets MissingBytes and Run skip the set, and a newer catalogue makes it outdated
 * without further steps.
 */
#include "assets/groups/Predownload.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/storage/Files.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

constexpr size_t ConcurrentDownloadCount = 10;

// The record only saves time, so its errors are not fatal.
constexpr std::string_view RecordName = "the predownload's record";

}  // namespace

Task<int64_t> Predownload::MissingBytes() {
  const bool isComplete = co_await IsComplete();
  co_return isComplete ? 0 : TotalBytes(store->BundlesToFetch());
}

Task<> Predownload::Run(OnDownloadProgress onProgress) {
  const bool isComplete = co_await IsComplete();
  // Taken before the downloads: the store may move on to a newer catalogue, whose set this run has
  // not fetched.
  const std::string catalogHash = store->CatalogHash();
  const BundleList missing = isComplete ? BundleList() : store->BundlesToFetch();
  const int64_t totalBytes = TotalBytes(missing);
  const auto report = [&] {
    if (onProgress) onProgress(DownloadedBytes(missing), totalBytes);
  };

  for (size_t first = 0; first < missing.size(); first += ConcurrentDownloadCount) {
    // 23 bundles make batches of 10, 10 and 3. The uses of a batch end with its pass, before the
    // next one starts.
    const size_t end = std::min(first + ConcurrentDownloadCount, missing.size());
    const AssetReference batch({missing.begin() + first, missing.begin() + end});
    const Task<> preparing = batch.Prepare();
    while (!preparing.IsDone()) {
      report();
      co_await NextFrame();
    }
    // The loop also ends on a failure, which is thrown here, before the record is saved.
    co_await preparing;
  }
  report();
  if (!isComplete) co_await SaveRecord(catalogHash);
}

Task<bool> Predownload::IsComplete() {
  if (!record) {
    std::optional<Bytes> file;
    try {
      file = co_await ReadFileAsync(recordFile);
    } catch (const std::exception&) {
      Log::Failure(RecordName);
    }
    // SaveRecord or ClearRecord may have set it during the read, and that is newer than the file.
    if (!record) record = file ? AsText(*file) : "";
  }
  co_return record == store->CatalogHash();
}

Task<> Predownload::SaveRecord(std::string catalogHash) {
  record = catalogHash;
  try {
    co_await ReplaceFileAsync(recordFile, ToBytes(catalogHash));
  } catch (const std::exception&) {
    Log::Failure(RecordName);
  }
}

void Predownload::ClearRecord() {
  // Empty and not reset, as IsComplete could otherwise read the file before the job has removed
  // it.
  record = "";
  RunJob([file = recordFile] { std::filesystem::remove(file); }, JobOrder::OneAtATime).Ignore();
}

}  // namespace Qel
