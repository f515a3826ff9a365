/*
 * Provokes failures of storage on a real disk and then reads back what is left. The tests write a
 * known state, break a write, restart the engine or compete for the lock, and compare files and
 * settings afterwards. The file size limit belongs to the whole process, so one test restores it
 * and the other lowers it in a child process.
 */
#include <csignal>

#include <sys/resource.h>

#include "engine/base/Finally.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/ProfileLock.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using StorageTest = EngineTest;

std::string TextOf(const std::filesystem::path& path) { return std::string(AsText(ReadFile(path).value())); }

// Lets no file grow beyond a kilobyte. With the signal ignored that is a full disk, otherwise a kill in mid-write.
void LimitFileSize(rlim_t bytes = 1024) {
  // The hard limit stays unlimited, since an unprivileged process could not raise it again
  // afterwards.
  const rlimit limit{bytes, RLIM_INFINITY};
  setrlimit(RLIMIT_FSIZE, &limit);
}

TEST_F(StorageTest, AFullDiskLeavesTheOldFileAndNoLitter) {
  const auto path = folder.Write("save/account", "good");
  {
    std::signal(SIGXFSZ, SIG_IGN);
    LimitFileSize();
    // Runs at the end of the block even if a check fails, so that the limit does not hit what is
    // written later.
    const Finally restore([] { LimitFileSize(RLIM_INFINITY); });
    EXPECT_THROW(ReplaceFile(path, Bytes(5000)), std::system_error);
  }
  EXPECT_EQ(TextOf(path), "good");
  // One entry means that the half-written temporary file is gone as well.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(path.parent_path()), {}), 1);
}

TEST_F(StorageTest, AKillInMidWriteLeavesTheOldFile) {
  const auto path = folder.Write("account", "good");
  // EXPECT_EXIT runs this in a child process, which keeps the limit and the signal handler out of
  // the test's own process.
  const auto writeUntilKilled = [&] {
    std::signal(SIGXFSZ, [](int) { std::raise(SIGKILL); });
    LimitFileSize();
    ReplaceFile(path, Bytes(5000));
  };
  EXPECT_EXIT(writeUntilKilled(), testing::KilledBySignal(SIGKILL), "");
  EXPECT_EQ(TextOf(path), "good");
}

TEST_F(StorageTest, OfOverlappingWritesTheLastWinsEvenAtShutdown) {
  const auto path = folder.path / "file";
  EXPECT_FALSE(Await(ReadFileAsync(path)));
  // Large, so that it is probably still under way when the second write is asked for.
  ReplaceFileAsync(path, Bytes(4'000'000)).Ignore();
  ReplaceFileAsync(path, ToBytes("last")).Ignore();
  Restart();
  EXPECT_EQ(TextOf(path), "last");
}

TEST_F(StorageTest, PreferencesOutlastARestart) {
  Preferences::I()->SetText("name", "ジョー");
  Await(Preferences::I()->Save());
  // No Save follows, so the restart itself has to write this value.
  Preferences::I()->SetInteger("starts", 2);
  Restart();
  EXPECT_EQ(Preferences::I()->GetText("name"), "ジョー");
  EXPECT_EQ(Preferences::I()->GetInteger("starts"), 2);
  EXPECT_EQ(Preferences::I()->GetInteger("name", -1), -1);
}

TEST_F(StorageTest, DamagedPreferencesAreKeptAside) {
  const std::pair<std::string_view, std::string> damages[] = {
      {R"({"name": "Jo)", ".damaged"}, {"[1]", ".damaged-2"}, {"\x89PNG", ".damaged-3"}};
  for (const auto& [damage, ending] : damages) {
    // Comes before the damage, so that the next use of the preferences has to read the file anew.
    Restart();
    folder.Write("data/preferences.json", damage);
    EXPECT_FALSE(Preferences::I()->Has("name"));
    Preferences::I()->SetText("name", "new");
    Await(Preferences::I()->Save());
  }
  // Checked after all rounds: a later damaged file must not replace one set aside earlier.
  for (const auto& [damage, ending] : damages)
    EXPECT_EQ(TextOf(Folders::Data() / ("preferences.json" + ending)), damage);
}

TEST_F(StorageTest, PathsFromOutsideCannotClimb) {
  EXPECT_TRUE(StaysInside("UI/a..b.png"));
  // The last one climbs only in sum: a/../../b comes down to ../b.
  for (const char* path : {"", "/etc/passwd", "..", "a/../../b"}) EXPECT_FALSE(StaysInside(path)) << path;
  EXPECT_THROW(Folders::UseProfile("game", "../other"), std::invalid_argument);
}

using ProfileLockTest = EngineTest;

TEST_F(ProfileLockTest, OneHoldsItAndOnlyThatOneRemovesDrafts) {
  const std::filesystem::path kept = folder.Write("data/HOME_DATA/USER_CODE", "");
  std::optional<ProfileLock> first(std::in_place);
  // Written once the lock is held, because taking the lock is what clears drafts away.
  const std::filesystem::path draft = folder.Write("data/HOME_DATA/USER_CODE.new-a1B2c3", "");
  EXPECT_TRUE(first->IsHeld());
  EXPECT_FALSE(ProfileLock().IsHeld());
  EXPECT_TRUE(std::filesystem::exists(draft));

  first.reset();
  EXPECT_TRUE(ProfileLock().IsHeld());
  EXPECT_FALSE(std::filesystem::exists(draft));
  EXPECT_TRUE(std::filesystem::exists(kept));
}

}  // namespace
}  // namespace Qel
