#include "devtools/debug/DebugLog.h"

#include "online/net/ServerDateTime.h"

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

}  // namespace

void DebugLog::Receive(Log::Level level, std::string_view line) {
  if (level == Log::Level::Debug || line.empty()) return;
  const std::lock_guard lock(mutex);
  Append(arrived, {FilterOf(level), std::string(line)});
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
  const std::string time = FormatDateTime(ServerDateTime::I()->Now(), "[HH:mm:ss]");
  for (DebugLogData& line : taken) Append(logs, {line.type, time + line.message});
  return takenNews;
}

}  // namespace Qel
