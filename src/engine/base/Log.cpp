/*
 * Prints log lines with their age in seconds and passes them to the registered listeners.
 * Threshold, listener list and output share one mutex, so lines from different threads do not mix.
 */
#include "engine/base/Log.h"

#include <chrono>
#include <cstdio>
#include <mutex>
#include <vector>

#include "engine/base/Cancelled.h"

namespace Qel::Log {
namespace {

struct Output {
  // Recursive because Write calls the handlers while holding it: a handler that logs something
  // itself would otherwise deadlock.
  std::recursive_mutex mutex;
  std::vector<const Listener::Handler*> listeners;
  Level threshold = Level::Info;
};

// Never destroyed: destructors of other statics may still log.
Output& TheOutput() {
  static auto* output = new Output;
  return *output;
}

const auto processStart = std::chrono::steady_clock::now();

}  // namespace

void SetThreshold(Level level) {
  const std::lock_guard lock(TheOutput().mutex);
  TheOutput().threshold = level;
}

void Write(Level level, std::string_view line) {
  static constexpr std::string_view Names[] = {"debug", "info", "warning", "error"};
  Output& output = TheOutput();
  const std::lock_guard lock(output.mutex);
  if (level >= output.threshold) {
    const std::chrono::duration<double> age = std::chrono::steady_clock::now() - processStart;
    const std::string text = fmt::format("{:8.3f} {:<7} {}\n", age.count(), Names[static_cast<int>(level)], line);
    std::fwrite(text.data(), 1, text.size(), stderr);  // fmt::print would throw on a closed or full output
  }
  // Outside the threshold test, so listeners also get lines that are not printed.
  for (const auto* listener : output.listeners) (*listener)(level, line);
}

std::string Describe(std::exception_ptr failure) {
  if (!failure) return "no failure";
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& exception) {
    return exception.what();
  } catch (const Cancelled&) {
    return "cancelled";
  } catch (...) {
    return "unknown failure";
  }
}

void Failure(std::string_view where, std::exception_ptr failure) { Error("{}: {}", where, Describe(failure)); }

Listener::Listener(Handler handler) : handler(std::move(handler)) {
  const std::lock_guard lock(TheOutput().mutex);
  // `this->` is needed: the bare name is the parameter, already moved from and gone after the
  // constructor. The list keeps this address.
  TheOutput().listeners.push_back(&this->handler);
}

Listener::~Listener() {
  // Waits until a Write on another thread is done with the handler, which is destroyed only after
  // this body.
  const std::lock_guard lock(TheOutput().mutex);
  std::erase(TheOutput().listeners, &handler);
}

}  // namespace Qel::Log
