#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/object/Event.h"
#include "engine/object/Service.h"

namespace Qel {

// Where the picture goes.
enum class Presentation {
  None,  // nothing is drawn or heard: a server, and a test that doesn't ask for more
  Offscreen,
  Window,
};

// The running program: its main loop, and the events that the operating system sends it.
class Application : public Service<Application> {
 public:
  // All of `main`: reads the command line, starts the engine, calls `start`, and runs frames until the program is
  // told to quit. `name` names its folders. Returns the exit code.
  static int Main(int argc, char** argv, std::string_view name, const std::function<void()>& start);

  // Ends the main loop after this frame.
  void Quit(int code = 0) { exitCode = code; }
  bool IsQuitting() const { return exitCode.has_value(); }

  Presentation presentation = Presentation::None;  // settled before FrameStage::Startup
  std::string title;  // of the window; the name given to Main, unless it is set before FrameStage::Startup
  bool isServer = false;
  bool drawsOnRequest = false;         // see Gpu::RequestFrame. Set by --headless with --stepped
  bool isStepped = false;              // by --stepped: the clock doesn't follow the system's
  int targetFrameRate = 60;            // 0 or less: as fast as it goes
  std::vector<std::string> arguments;  // the command line arguments that are not options

  Event<> quitting;  // before anything is destroyed
  Event<> lowMemory;
  Event<bool> pausedChanged;  // the program went to the background, or came back

 private:
  void Configure(std::vector<std::string> otherArguments);
  void RunFrames();

  std::optional<int> exitCode;
};

}  // namespace Qel
