/*
 * Gives each test an engine of its own on a profile in a temporary folder, and tells at the end
 * whether it left errors or objects behind. Start() prepares folder, clock and random numbers
 * before Frame::Startup(). The Run functions then move time on by running frames, and Hear()
 * gathers the log, which TakeErrors() and LogText() hand out under the same mutex.
 */
#include "tests/support/EngineTest.h"

#include <cstdlib>
#include <thread>

#include "engine/assets/BuiltinAssets.h"
#include "engine/base/Random.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;

// In the build, not in the system's temporary folder: tests make hard links to built files, and run programs there.
std::filesystem::path MakeTemporaryFolder() {
  const std::filesystem::path parent = Folders::Program().parent_path() / "tmp";
  std::filesystem::create_directories(parent);
  std::string pattern = parent / "test-XXXXXX";
  // mkdtemp puts the name it has chosen in place of the X's, so `pattern` is the new folder's path
  // afterwards.
  if (!mkdtemp(pattern.data())) throw std::runtime_error("can't make a temporary folder");
  return pattern;
}

}  // namespace

TemporaryFolder::TemporaryFolder() : path(MakeTemporaryFolder()) {}

TemporaryFolder::~TemporaryFolder() {
  // A destructor must not throw, so a file that can't be removed is let be.
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

std::filesystem::path TemporaryFolder::Write(const std::string& relativePath, std::string_view content) const {
  ReplaceFile(path / relativePath, AsBytes(content));
  return path / relativePath;
}

std::filesystem::path ContentFolder() { return QEL_CONTENT_FOLDER; }

EngineTest::EngineTest(std::function<void()> beforeStartup) : beforeStartup(std::move(beforeStartup)) { Start(); }

// The order matters: the errors are read after the shutdown so that those it logs count too, and
// the objects are counted when the engine and `listener` have let go of theirs. The folder is
// removed later, with the members.
EngineTest::~EngineTest() {
  listener.Reset();
  Frame::Shutdown();
  EXPECT_THAT(TakeErrors(), testing::IsEmpty()) << "errors were logged that the test didn't take";
  EXPECT_LE(Lifetime::ObjectCount(), objectsBefore) << "objects have outlived the engine";
}

// Runs at each start, so after a Restart() the clock, the random numbers and `beforeStartup` begin
// again as at first. What the profile and the log hold remains.
void EngineTest::Start() {
  Folders::UseRoot(folder.path);
  Time::UseSteppedClock(std::chrono::sys_days(2024y / 4 / 1) + 3h);
  Random::Shared() = Random(1);
  listener = MakeOwn<Object>();
  if (beforeStartup) beforeStartup();
  Frame::Startup();
  // Brings back after a Restart() what AddAsset() has written.
  if (std::filesystem::exists(folder.path / "assets")) BuiltinAssets::I()->Mount(folder.path / "assets");
}

void EngineTest::Restart() {
  Frame::Shutdown();
  Start();
}

void EngineTest::RunFrames(int count, double secondsEach) {
  for (int i = 0; i < count; ++i) Frame::Run(secondsEach);
}

// Rounds, since the quotient may fall just short of a whole number: 1.5 s are 90 frames.
void EngineTest::RunFor(double seconds) { RunFrames(static_cast<int>(std::lround(seconds / FrameSeconds))); }

void EngineTest::RunUntil(const std::function<bool()>& condition, double limit, std::source_location where) {
  const double end = Time::Real() + limit;
  // The condition is asked before the first frame, so one that holds already costs none. The
  // default limit of 60 s is about 3600 frames, or about 60000 of a millisecond each when keeping
  // pace.
  while (!condition()) {
    if (Time::Real() > end) {
      throw std::runtime_error(fmt::format("{}:{}: waited in vain", where.file_name(), where.line()));
    }
    if (keepsPace) std::this_thread::sleep_for(1ms);
    Frame::Run(keepsPace ? 0.001 : FrameSeconds);
  }
}

void EngineTest::AddAsset(const std::string& path, std::string_view content) {
  folder.Write("assets/" + path, content);
  BuiltinAssets::I()->Mount(folder.path / "assets");
}

AssetRef<Template> EngineTest::ParseTemplate(std::string_view json) {
  return Template::FromJson(Json::Parse(json), "Test.prefab",
                            [](std::string_view path) { return BuiltinAssets::I()->LoadNow(std::string(path)); });
}

std::vector<std::string> EngineTest::TakeErrors() {
  const std::lock_guard lock(logMutex);
  // Leaves the list empty, so the destructor complains just about what came later. LogText() still
  // has these lines.
  return std::exchange(errors, {});
}

std::string EngineTest::LogText() {
  const std::lock_guard lock(logMutex);
  return logText;
}

void EngineTest::Hear(Log::Level level, std::string_view line) {
  const std::lock_guard lock(logMutex);
  logText.append(line).push_back('\n');
  if (level == Log::Level::Error) errors.emplace_back(line);
}

}  // namespace Qel
