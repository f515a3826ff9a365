#include "devtools/debug/DebugLog.h"

#include <filesystem>

#include <dlfcn.h>
#include <execinfo.h>

#include "engine/base/Demangle.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserManager.h"

namespace Qel {
namespace {

void Append(std::deque<DebugLogData>& lines, DebugLogData line) {
  lines.push_back(std::move(line));
  if (lines.size() > DebugLog::MaxKeepLog) lines.pop_front();
}

DebugLogFilter FilterOf(Log::Level level) {
  if (level == Log::Level::Error) return DebugLogFilter::Error;
  return level == Log::Level::Warning ? DebugLogFilter::Warning : DebugLogFilter::Log;
}

// A function that its library doesn't export is told by the library and the place in it.
std::string StackTrace() {
  void* frames[32];
  const int count = backtrace(frames, std::size(frames));
  std::string lines;
  for (const void* frame : std::span(frames, count)) {
    Dl_info place{};
    if (dladdr(frame, &place) == 0) continue;
    const std::string name =
        place.dli_sname ? Demangle(place.dli_sname)
                        : fmt::format("{} +{:#x}", std::filesystem::path(place.dli_fname).filename().string(),
                                      static_cast<const char*>(frame) - static_cast<const char*>(place.dli_fbase));
    if (name.find("Qel::Log::") != name.npos) {
      lines.clear();  // so far it was the log's own work
    } else {
      lines += (lines.empty() ? "" : "\n") + name;
    }
  }
  return lines;
}

}  // namespace

void DebugLog::Receive(Log::Level level, std::string_view line) {
  if (level == Log::Level::Debug || line.empty()) return;
  std::string stackTrace = level == Log::Level::Error ? StackTrace() : std::string();
  const std::lock_guard lock(mutex);
  Append(arrived, {FilterOf(level), std::string(line), std::move(stackTrace)});
  news = std::max(news, level == Log::Level::Error ? News::Errors : News::Lines);
}

DebugLog::News DebugLog::Update() {
  std::deque<DebugLogData> taken;
  News takenNews;
  {
    const std::lock_guard lock(mutex);
    taken.swap(arrived);
    takenNews = std::exchange(news, News::None);
  }
  if (takenNews == News::None) return takenNews;
  const Ref<UserManager> user = UserManager::I();
  const bool hasServer = user && !user->unavailable;
  const std::string time = hasServer ? FormatDateTime(ServerDateTime::I()->Now(), "[HH:mm:ss]") : std::string();
  for (DebugLogData& line : taken) {
    line.message.insert(0, time);
    Append(logs, std::move(line));
  }
  return takenNews;
}

}  // namespace Qel
