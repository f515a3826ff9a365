#include "assets/groups/WebRequestUtility.h"
#include "tests/assets/ServedTest.h"

namespace Qel {
namespace {

using testing::Each;
using testing::HasSubstr;
using testing::Pair;
using testing::SizeIs;

class PredownloadTest : public ServedTest {
 protected:
  static constexpr size_t BundleCount = 25;

  PredownloadTest() {
    for (size_t i = 0; i < BundleCount; ++i) Write(fmt::format("default/Set{:02}/a.txt", i), std::string(1000, 'a'));
    Write("default/Music/tune.txt", "only on demand");
    Write("stage/Town/Stage01.scene", "{}");
    Publish();
  }

  Task<> Start() {
    reports.clear();
    return Assets::PredownloadAssets([this](int64_t done, int64_t total) { reports.emplace_back(done, total); });
  }

  std::vector<std::pair<int64_t, int64_t>> reports;
};

TEST_F(PredownloadTest, FetchesTheSetOfAllGroupsIntoTheCacheAndNotIntoMemory) {
  const int64_t total = Await(Assets::GetPredownloadBytes());
  Await(Start());
  EXPECT_THAT(reports, Each(Pair(testing::_, total)));
  EXPECT_TRUE(std::ranges::is_sorted(reports));
  EXPECT_EQ(reports.back().first, total);
  EXPECT_GE(std::set(reports.begin(), reports.end()).size(), 5u);  // nothing, three batches, the stage
  EXPECT_THAT(CachedBundles(), SizeIs(BundleCount));
  EXPECT_EQ(OpenBundleCount(), 0);

  Restart();
  Connect();
  TakeRequestCount();
  Await(Start());
  EXPECT_THAT(reports, Each(Pair(0, 0)));
  EXPECT_EQ(TakeRequestCount(), 2u);  // the hash of each group

  Write("default/Set12/a.txt", "an update");
  Publish();
  Assets::SetDirty();
  EXPECT_GT(Await(Assets::GetPredownloadBytes()), 0);
}

TEST_F(PredownloadTest, ProgressFollowsTheBytesOfADownloadAndTenRunAtOnce) {
  Await(Assets::GetPredownloadBytes());
  TakeRequestCount();
  const Fault::Stream stalled{"HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n" + std::string(7, 'x'), true};
  server.Inject({.on = "content", .times = Fault::Always, .action = stalled});
  const Task<> running = Start();
  RunUntil([&] { return !reports.empty() && reports.back().first == 10 * 7; });
  EXPECT_EQ(TakeRequestCount(), 10u);
  running.Cancel();
}

TEST_F(PredownloadTest, ACancelledOneReportsNoMore) {
  const Task<> running = Start();
  RunUntil([&] { return !reports.empty(); });
  running.Cancel();
  reports.clear();
  RunFrames(3);
  EXPECT_THAT(reports, testing::IsEmpty());
}

TEST_F(PredownloadTest, AfterAFailureOnlyTheRestIsOwed) {
  const int64_t total = Await(Assets::GetPredownloadBytes());
  std::filesystem::remove(ServedFile("set12_"));
  EXPECT_THROW(Await(Start()), WebRequestException);
  EXPECT_THAT(CachedBundles(), SizeIs(19));
  EXPECT_LT(Await(Assets::GetPredownloadBytes()), total / 3);

  Write("default/Set12/a.txt", "the server has moved on");
  Publish();
  Assets::SetDirty();
  Await(Start());
  EXPECT_EQ(Await(Assets::GetPredownloadBytes()), 0);
}

TEST_F(PredownloadTest, ClearingKeepsOnlyWhatThisRunHasUsed) {
  Await(Start());
  Restart();
  Connect();
  const auto text = Load("Set03/a.txt");
  Assets::ClearCache();
  EXPECT_THAT(CachedBundles(), testing::ElementsAre(HasSubstr("set03_")));
  EXPECT_FALSE(std::filesystem::exists(CacheFolder() / "predownload_cache.txt"));
  EXPECT_THAT(LogText(), HasSubstr(fmt::format("{} bytes are freed.", 24 * file_size(ServedFile("set03_")))));
  EXPECT_GT(Await(Assets::GetPredownloadBytes()), 24 * 1000);
  EXPECT_TRUE(Load("Set04/a.txt"));
}

}  // namespace
}  // namespace Qel
