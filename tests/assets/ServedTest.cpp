/*
 * Sets up a content tree that is packed and served, points a client at it, and measures both ends:
 * what a load fails with, how many requests arrived, which bundles lie in the cache and how many
 * are mapped. The cache and mapping checks first let pending removals finish, so that what they
 * see has come to rest.
 */
#include "tests/assets/ServedTest.h"

#include <fstream>

#include "engine/storage/Folders.h"
#include "engine/task/Combine.h"
#include "engine/task/Jobs.h"

namespace Qel {

ServedTest::ServedTest() {
  KeepPaceWithTheOutside();
  Write("groups.json", R"({
    "default": {"assetKey": "sixteen  letters", "encrypted": ["Secret/"], "onDemand": ["Music/"],
                "directories": ["Fx/", "Sound/"]},
    "stage": {}})");
  Connect();
}

std::string ServedTest::FailureOf(const std::string& path) {
  const auto outcome = Await(Try(StartLoad<Asset>(path)));
  return outcome ? "no failure" : Log::Describe(outcome.failure);
}

size_t ServedTest::TakeRequestCount() {
  // Each reading moves the mark: with 3 requests seen at one call and 5 at the next, the calls
  // return 3 and then 2.
  const size_t seen = server.Seen().size();
  return seen - std::exchange(requestsTaken, seen);
}

std::filesystem::path ServedTest::ServedFile(std::string_view beginning) const {
  for (const auto& file : std::filesystem::directory_iterator(packing.output / "linux/default")) {
    // The order of a directory's entries is unspecified, so the beginning has to fit a single file
    // for a definite answer.
    if (file.path().filename().string().starts_with(beginning)) return file;
  }
  throw std::runtime_error("nothing such is served");
}

std::filesystem::path ServedTest::CacheFolder() const { return Folders::Data() / "ManagedAssetsCache/default"; }

std::vector<std::filesystem::path> ServedTest::CachedBundles() {
  Await(RunJob([] {}, JobOrder::OneAtATime));  // behind whatever is being removed
  // Passing an error code makes a missing folder give an empty list instead of an exception.
  std::error_code noFolder;
  std::vector<std::filesystem::path> files(std::filesystem::directory_iterator(CacheFolder() / "bundles", noFolder),
                                           {});
  std::ranges::sort(files);
  return files;
}

int ServedTest::OpenBundleCount() {
  RunFrames(2);  // what has ended is freed
  std::ifstream maps("/proc/self/maps");
  int count = 0;
  for (std::string line; std::getline(maps, line);) count += line.find(Folders::Data()) != std::string::npos;
  return count;
}

}  // namespace Qel
