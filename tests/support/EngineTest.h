#pragma once

#include <filesystem>
#include <functional>
#include <mutex>
#include <source_location>
#include <string>
#include <vector>

#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/object/Own.h"
#include "engine/scene/Template.h"
#include "engine/task/Task.h"

namespace Qel {

// A new folder that goes with this object.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  std::filesystem::path Write(const std::string& relativePath, std::string_view content) const;

  const std::filesystem::path path;
};

// The project's content: the sources of its packs.
std::filesystem::path ContentFolder();

// The fixture of every test that needs frames: a fresh engine with stepped clocks, a seeded generator and a profile
// in a temporary folder. The test fails if it logs an error that it doesn't take, or leaves an object in memory.
class EngineTest : public testing::Test {
 protected:
  static constexpr double FrameSeconds = 1.0 / 60;

  // `beforeStartup` may set what the engine reads when it starts, such as the application's presentation.
  explicit EngineTest(std::function<void()> beforeStartup = {});
  ~EngineTest() override;

  void RunFrames(int count = 1, double secondsEach = FrameSeconds);
  void RunFor(double seconds);
  // Throws if `condition` doesn't come true within `limit` seconds of the engine's clock.
  void RunUntil(const std::function<bool()>& condition, double limit = 60,
                std::source_location where = std::source_location::current());
  // Runs frames until the task ends, and gives its value or throws its failure.
  template <class T>
  T Await(Task<T> task, std::source_location where = std::source_location::current()) {
    RunUntil([&] { return task.IsDone(); }, 60, where);
    return task.Result();
  }
  // For a test that talks to another thread or process: RunUntil and Await then let a millisecond pass, both really
  // and on the engine's clock, for each frame, so that no time limit runs out before the other has had its time.
  void KeepPaceWithTheOutside() { keepsPace = true; }

  // Shuts the engine down and starts it again on the same profile.
  void Restart();

  // Makes a file a built-in asset.
  void AddAsset(const std::string& path, std::string_view content);
  // A template from its text; it may name built-in assets.
  AssetRef<Template> ParseTemplate(std::string_view json);

  // The errors logged since the last call.
  std::vector<std::string> TakeErrors();
  // Every line of every level.
  std::string LogText();

  const TemporaryFolder folder;
  Own<Object> listener;  // an owner for the test's listeners

 private:
  void Start();
  void Hear(Log::Level level, std::string_view line);

  const std::function<void()> beforeStartup;
  const size_t objectsBefore = Lifetime::ObjectCount();
  bool keepsPace = false;
  std::mutex logMutex;
  std::string logText;
  std::vector<std::string> errors;
  const Log::Listener logListener{[this](Log::Level level, std::string_view line) { Hear(level, line); }};
};

}  // namespace Qel
