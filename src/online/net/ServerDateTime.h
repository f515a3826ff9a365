#pragma once

#include "engine/object/Service.h"
#include "online/net/DateTime.h"

namespace Qel {

// The server's clock: the time in its last response, plus the real time since. Before the first response it is the
// device's clock. All dates are in Japan time, wherever the device is. It lives for the whole run.
class ServerDateTime : public Service<ServerDateTime> {
 public:
  static constexpr std::string_view DateTimeFormat = "yyyy/MM/dd HH:mm:ss";
  static constexpr std::string_view DateFormat = "yyyy/MM/dd";

  // Lets HomeRequest's answers set the clock. A second call does nothing.
  void Setup();
  bool IsReady() const { return ready; }
  void ServerTimeChanged(int64_t serverTime);

  DateTime Now() const;
  int64_t NowUnixTime() const;
  // Whether now is between the two; with `equal` the ends count.
  bool Between(DateTime fromDate, DateTime toDate, bool equal) const;
  bool Between(int64_t fromDate, int64_t toDate, bool equal) const;
  // Whether now is this date or later. False for a text that can't be read.
  bool HasReached(std::string_view date) const;

  // Times beyond the years 1 to 9999 are taken as those ends.
  static DateTime FromUnixTime(int64_t unixTime);
  static std::string FromUnixTimeToString(int64_t unixTime);
  static std::string FromUnixTimeToDateString(int64_t unixTime);
  static std::string FromUnixTimeToStringHHmm(int64_t unixTime);
  // Throws std::invalid_argument.
  static DateTime FromString(std::string_view text);

 private:
  std::chrono::milliseconds SinceAnswer() const;

  bool ready = false;
  int64_t serverUnixTime = 0;  // 0: no answer yet
  double answeredAt = 0;       // by Time::Real(), which the player can't set
};

}  // namespace Qel
