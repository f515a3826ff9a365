#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include <fmt/format.h>

// The one log of the program, on standard error. Any thread may write to it.
namespace Qel::Log {

enum class Level { Debug, Info, Warning, Error, Nothing };  // the last is only a threshold

// Lines below this level are not printed; listeners still get them. Info at first.
void SetThreshold(Level level);
void Write(Level level, std::string_view line);

template <class... Args>
void Debug(fmt::format_string<Args...> format, Args&&... args) {
  Write(Level::Debug, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Info(fmt::format_string<Args...> format, Args&&... args) {
  Write(Level::Info, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Warning(fmt::format_string<Args...> format, Args&&... args) {
  Write(Level::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args>
void Error(fmt::format_string<Args...> format, Args&&... args) {
  Write(Level::Error, fmt::format(format, std::forward<Args>(args)...));
}

// The message of an exception; inside `catch`, of the one being handled.
std::string Describe(std::exception_ptr failure = std::current_exception());
// Writes "where: message" as an error.
void Failure(std::string_view where, std::exception_ptr failure = std::current_exception());

// Receives every log line while it exists, on the thread that wrote the line.
class Listener {
 public:
  using Handler = std::function<void(Level, std::string_view)>;

  explicit Listener(Handler handler);
  ~Listener();
  Listener(const Listener&) = delete;
  Listener& operator=(const Listener&) = delete;

 private:
  const Handler handler;
};

}  // namespace Qel::Log
