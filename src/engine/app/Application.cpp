#include "engine/app/Application.h"

#include <csignal>
#include <cstdio>
#include <limits>
#include <random>

#include "engine/app/Option.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/storage/Folders.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

Option help("help", "", "show this list");
Option headless("headless", "", "run without a display, and draw off-screen");
Option server("server", "", "run as a server: no window, no picture, no sound");
Option seconds("seconds", "N", "end after N seconds");
Option profile("profile", "NAME", "keep account, settings and cache apart under this name");
Option stepped("stepped", "", "let every frame be exactly as long as planned, however long it takes: runs repeat");
Option verbose("verbose", "", "log the details too");

constexpr int UsageExitCode = 2;
constexpr int SteppedFrameRate = 60;  // used if the application has no target frame rate

volatile std::sig_atomic_t interrupted = 0;

// The first signal shuts the program down cleanly; a second one ends it at once.
void QuitOnSignals() {
  const auto handler = [](int signal) {
    interrupted = 1;
    std::signal(signal, SIG_DFL);
  };
  std::signal(SIGINT, handler);
  std::signal(SIGTERM, handler);
  std::signal(SIGPIPE, SIG_IGN);
}

}  // namespace

int Application::Main(int argc, char** argv, std::string_view name, const std::function<void()>& start) {
  const Finally shutdown(&Frame::Shutdown);
  try {
    std::vector<std::string> others = Option::Parse(std::vector<std::string>(argv + 1, argv + argc));
    if (help) {
      fmt::print("Options:\n{}", Option::Help());
      return 0;
    }
    Folders::UseProfile(name, profile.Text("default"));
    I()->Configure(std::move(others));
    if (I()->title.empty()) I()->title = name;
    QuitOnSignals();
    Frame::Startup();
    if (!I()->IsQuitting()) start();
    I()->RunFrames();
    return *I()->exitCode;
  } catch (const UsageError& error) {
    fmt::print(stderr, "error: {} (--help lists the options)\n", error.what());
    return UsageExitCode;
  } catch (...) {
    Log::Failure("the program can't start");
    return 1;
  }
}

void Application::Configure(std::vector<std::string> otherArguments) {
  seconds.Number(0);  // report an invalid value before a window opens
  arguments = std::move(otherArguments);
  isServer = bool(server);
  if (!isServer) presentation = headless ? Presentation::Offscreen : Presentation::Window;
  isStepped = bool(stepped);
  drawsOnRequest = headless && stepped;
  if (verbose) Log::SetThreshold(Log::Level::Debug);
  if (stepped) {
    Time::UseSteppedClock(Time::Utc());
  } else {
    Random::Shared() = Random(std::random_device()());
  }
}

void Application::RunFrames() {
  const double end = Time::Real() + seconds.Number(std::numeric_limits<double>::infinity());
  double previous = Time::Real();
  double due = previous;
  while (!IsQuitting()) {
    if (Time::IsStepped()) {
      Frame::Run(1.0 / (targetFrameRate > 0 ? targetFrameRate : SteppedFrameRate));
    } else {
      DeliverJobsFor(due - Time::Real());  // a load is a long chain of jobs, and would otherwise take a frame for each
      const double now = Time::Real();
      // Count from when the frame was due. That keeps the frame rate although every sleep is a little too long.
      due = targetFrameRate > 0 ? std::max(due + 1.0 / targetFrameRate, now) : now;
      Frame::Run(now - std::exchange(previous, now));
    }
    if (!IsQuitting() && (interrupted || Time::Real() >= end)) Quit();
  }
  quitting();
}

}  // namespace Qel
