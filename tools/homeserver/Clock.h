#pragma once

#include <chrono>
#include <cstdint>

namespace Qel::Serving {

// The home server's time. All that it dates or waits for uses this clock, so that a test or a person can move it ahead.
class Clock {
 public:
  using Duration = std::chrono::milliseconds;

  // A clock that stands still moves only by `Advance`.
  explicit Clock(bool standsStill = false) : standsStill(standsStill), ahead(standsStill ? SystemTime() : Duration()) {}

  Duration Now() const { return standsStill ? ahead : SystemTime() + ahead; }  // since 1970
  int64_t UnixTime() const { return std::chrono::floor<std::chrono::seconds>(Now()).count(); }
  void Advance(Duration time) { ahead += time; }

 private:
  static Duration SystemTime() {
    return std::chrono::duration_cast<Duration>(std::chrono::system_clock::now().time_since_epoch());
  }

  bool standsStill;
  Duration ahead;
};

// The game's days are Japan's. They are counted from 1970.
constexpr int64_t SecondsOfADay = 86400;
constexpr int64_t DayOf(int64_t unixTime) { return (unixTime + 9 * 3600) / SecondsOfADay; }
constexpr int64_t StartOfDay(int64_t day) { return day * SecondsOfADay - 9 * 3600; }

}  // namespace Qel::Serving
