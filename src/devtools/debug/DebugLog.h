#pragma once

#include <deque>
#include <mutex>
#include <string>

#include "engine/base/Log.h"

namespace Qel {

// The kinds of line that the log viewer shows or hides.
enum class DebugLogFilter { Log, Warning, Error };

struct DebugLogData {
  DebugLogFilter type{};
  std::string message;
  std::string stackTrace;  // of an error: the functions that led to it, the innermost first
};

// The newest lines of the program's log. Any thread may write them, and however many; the main thread calls these
// functions.
class DebugLog {
 public:
  static constexpr size_t MaxKeepLog = 100;
  enum class News { None, Lines, Errors };

  // Takes over what was written since the last call, and returns the most important of it. The lines get the server's
  // time, if there is a server.
  News Update();
  void Clear() { logs.clear(); }
  // The oldest first.
  const std::deque<DebugLogData>& Logs() const { return logs; }

 private:
  void Receive(Log::Level level, std::string_view line);

  std::deque<DebugLogData> logs;
  std::mutex mutex;  // guards the next two
  std::deque<DebugLogData> arrived;
  News news = News::None;
  const Log::Listener listener{[this](Log::Level level, std::string_view line) { Receive(level, line); }};
};

}  // namespace Qel
