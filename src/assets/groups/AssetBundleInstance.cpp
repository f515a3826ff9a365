/*
 * Turns a catalogue entry into an open bundle: it maps the cached file if there is one, and
 * otherwise, or if that file can't be opened, downloads it. AssetReference counts the uses and
 * starts the preparation, and the count decides at the end whether the opened bundle is kept. A
 * newer catalogue can end the instance during a wait, so the steps check that it is alive before
 * they go on with a result.
 */
#include "assets/groups/AssetBundleInstance.h"

#include <algorithm>
#include <system_error>

#include "assets/groups/WebRequestUtility.h"
#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

constexpr int DownloadRetries = 3;

// The plain form of an encrypted bundle is never written anywhere.
Bundle::Shared Unwrap(const Bundle& wrapper, ByteView key, uint32_t originalCrc) {
  try {
    return wrapper.Unwrap(key, originalCrc);
  } catch (const BundleError&) {
    throw RetryableException("Decrypted AssetBundle is null.");
  }
}

}  // namespace

int64_t AssetBundleInstance::DownloadedBytes() const {
  // The cap keeps a sum from passing its total: with a size of 1000, 1200 received bytes count as
  // 1000.
  return IsReady() || IsCached() ? entry.size : std::min(receivedBytes, entry.size);
}

void AssetBundleInstance::Release() {
  if (--referenceCount == 0) assetBundle = nullptr;
}

Task<> AssetBundleInstance::Prepare() {
  if (IsReady()) return {};
  if (prepareTask.IsDone()) prepareTask = PrepareInternal().EndWith(cache.Get());
  return prepareTask;
}

Task<> AssetBundleInstance::PrepareInternal() {
  Bundle::Shared opened;
  if (IsCached()) {
    const Outcome<Bundle::Shared> cached = co_await Try(Open());
    ThrowIfDisposed();
    if (cached) {
      opened = *cached.value;
    } else if (cached.FailedWith<BundleError>() || cached.FailedWith<std::system_error>()) {
      Log::Warning("{} is fetched again: {}", entry.name, Log::Describe(cached.failure));
      cache->ForgetFile(entry);
    } else {
      std::rethrow_exception(cached.failure);
    }
  }
  if (!opened) {
    opened = co_await Open(co_await DownloadWithRetry());
    ThrowIfDisposed();
  }
  // The last user may have left during the wait. With a count of 0 no Release would follow to
  // close the bundle, so it is not kept.
  if (referenceCount > 0) assetBundle = std::move(opened);
}

Task<Bundle::Shared> AssetBundleInstance::Open(Bundle::Shared inMemory) {
  return RunJob([inMemory = std::move(inMemory), file = cache->Use(entry), crc = entry.crc, isWrapper = entry.encrypted,
                 key = key, originalCrc = entry.originalCrc] {
    const Bundle::Shared bundle = inMemory ? inMemory : Bundle::Map(file, crc);
    return isWrapper ? Unwrap(*bundle, key, originalCrc) : bundle;
  });
}

Task<Bundle::Shared> AssetBundleInstance::DownloadWithRetry() {
  // The first attempt is not a retry: the count runs 3, 2, 1, 0, so a fourth failure is thrown.
  for (int retryCount = DownloadRetries;; --retryCount) {
    const Outcome<Bundle::Shared> attempt = co_await Try(Download());
    ThrowIfDisposed();  // whatever the outcome, the server has another version by now
    if (attempt) co_return *attempt.value;
    const auto* failure = attempt.FailedWith<WebRequestException>();
    if (!failure || !failure->IsRetryableException() || retryCount == 0) std::rethrow_exception(attempt.failure);
    Log::Warning("{}", failure->what());
  }
}

Task<Bundle::Shared> AssetBundleInstance::Download() {
  receivedBytes = 0;
  Bytes file = co_await WebRequestUtility::GetBytes(uri, entry.size, [self = Ref(this)](int64_t received) {
    if (self) self->receivedBytes = received;
  });
  // Store would mark the entry as used again, after KeepOnly has removed this version.
  ThrowIfDisposed();
  try {
    co_return co_await cache->Store(entry, std::move(file));
  } catch (const BundleError& error) {
    throw WebRequestAssetBundleNullException(error.what(), uri);
  }
}

void AssetBundleInstance::ThrowIfDisposed() const {
  if (!IsAlive()) throw RetryableException("AssetBundleCache is disposed.");
}

}  // namespace Qel
