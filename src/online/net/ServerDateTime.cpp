/*
 * Runs a clock from the server's answers. Setup subscribes to HomeRequest's server time; each
 * change stores that time together with the local real time, and Now and NowUnixTime add what has
 * passed since. The conversions turn Unix seconds into Japan time and are limited to a four-digit
 * year.
 */
#include "online/net/ServerDateTime.h"

#include <algorithm>

#include "engine/frame/Time.h"
#include "online/net/HomeRequest.h"

namespace Qel {
namespace {

using namespace std::chrono;

// Unix time 0 was 09:00 in Japan, so adding Unix seconds to this gives Japan time: 86400 becomes
// 1970/01/02 09:00:00.
constexpr local_seconds EpochInJapan(9h);
// The limits are Unix seconds, hence the subtraction: after the shift to Japan time they fall
// exactly on the first and the last second of the calendar.
constexpr seconds Earliest = local_days(1y / January / 1) - EpochInJapan;
constexpr seconds Latest = local_days(10000y / January / 1) - 1s - EpochInJapan;

// Clamping comes before any addition, so an extreme number can't overflow when the nine hours are
// added.
seconds WithinCalendar(int64_t unixTime) { return std::clamp(seconds(unixTime), Earliest, Latest); }

}  // namespace

void ServerDateTime::Setup() {
  // The exchange sets the flag and tests its old value, so the handler is added only once.
  if (std::exchange(ready, true)) return;
  HomeRequest::I()->ServerTime.ValueChanged.Add(this, &ServerDateTime::ServerTimeChanged);
}

void ServerDateTime::ServerTimeChanged(int64_t serverTime) {
  serverUnixTime = WithinCalendar(serverTime).count();
  // Belongs to the line above: SinceAnswer measures from here, so the two must change together.
  answeredAt = Time::Real();
}

milliseconds ServerDateTime::SinceAnswer() const {
  return round<milliseconds>(duration<double>(Time::Real() - answeredAt));
}

DateTime ServerDateTime::Now() const {
  return serverUnixTime == 0 ? FromUnixTime(NowUnixTime()) : FromUnixTime(serverUnixTime) + SinceAnswer();
}

int64_t ServerDateTime::NowUnixTime() const {
  if (serverUnixTime == 0) return floor<seconds>(Time::Utc()).time_since_epoch().count();
  // Rounds down to whole seconds: 2.9 s after an answer of 1000 this gives 1002, while Now also
  // carries the 900 ms.
  return serverUnixTime + floor<seconds>(SinceAnswer()).count();
}

bool ServerDateTime::Between(DateTime fromDate, DateTime toDate, bool equal) const {
  const DateTime now = Now();
  return equal ? fromDate <= now && now <= toDate : fromDate < now && now < toDate;
}

bool ServerDateTime::Between(int64_t fromDate, int64_t toDate, bool equal) const {
  return Between(FromUnixTime(fromDate), FromUnixTime(toDate), equal);
}

bool ServerDateTime::HasReached(std::string_view date) const {
  const std::optional<DateTime> reading = ParseDateTime(date);
  return reading && *reading <= Now();
}

DateTime ServerDateTime::FromUnixTime(int64_t unixTime) { return EpochInJapan + WithinCalendar(unixTime); }

std::string ServerDateTime::FromUnixTimeToString(int64_t unixTime) {
  return FormatDateTime(FromUnixTime(unixTime), DateTimeFormat);
}

std::string ServerDateTime::FromUnixTimeToDateString(int64_t unixTime) {
  return FormatDateTime(FromUnixTime(unixTime), DateFormat);
}

std::string ServerDateTime::FromUnixTimeToStringHHmm(int64_t unixTime) {
  return FormatDateTime(FromUnixTime(unixTime), "HH:mm");
}

DateTime ServerDateTime::FromString(std::string_view text) {
  const std::optional<DateTime> reading = ParseDateTime(text);
  if (!reading) throw std::invalid_argument("date string format error!! date=" + std::string(text));
  return *reading;
}

}  // namespace Qel
