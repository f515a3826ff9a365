/*
 * Steps the engine's clock and sets server answers by hand to check what the server clock reads.
 * Until an answer arrives the device's time counts; afterwards only the time elapsed since the
 * last answer does. The remaining cases cover the static conversions between Unix seconds, Japan's
 * local time and text, and need no engine.
 */
#include "engine/frame/Time.h"
#include "online/net/HomeRequest.h"
#include "online/net/ServerDateTime.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace std::chrono;
using ServerDateTimeTest = EngineTest;

TEST_F(ServerDateTimeTest, IsTheDevicesUntilAnAnswerTellsBetter) {
  // 20:00:00.7 UTC on 1 January is 05:00:00.7 on the 2nd in Japan, nine hours ahead; the expected
  // value has no fraction, so the 700 ms must be dropped.
  Time::UseSteppedClock(sys_days(2040y / 1 / 1) + 20h + 700ms);
  EXPECT_EQ(ServerDateTime::I()->Now(), ServerDateTime::FromString("2040/01/02 05:00:00"));
}

TEST_F(ServerDateTimeTest, CountsFromTheLastAnswerWhateverTheDevicesCalendarDoes) {
  constexpr int64_t Told = 1'700'000'000;
  const Ref<ServerDateTime> clock = ServerDateTime::I();
  clock->Setup();
  // A repeated Setup must not subscribe again.
  clock->Setup();
  EXPECT_EQ(HomeRequest::I()->ServerTime.ValueChanged.ListenerCount(), 1);

  HomeRequest::I()->ServerTime.SetValue(Told);
  // The calendar jumps back by decades after the answer, and only the 2.5 s frame that follows may
  // count. NowUnixTime cuts this to 2 s, while Now keeps the half second.
  Time::UseSteppedClock(sys_days(1999y / 1 / 1));
  RunFrames(1, 2.5);
  EXPECT_EQ(clock->NowUnixTime(), Told + 2);
  EXPECT_EQ(clock->Now(), ServerDateTime::FromUnixTime(Told) + 2500ms);

  // The value is the same as before, yet it counts as a new answer and sets the elapsed time back
  // to zero. The clock then stands exactly on Told, which shows that the last argument decides
  // whether the ends belong to the range.
  HomeRequest::I()->ServerTime.SetValue(Told);
  EXPECT_TRUE(clock->Between(Told, Told, true));
  EXPECT_FALSE(clock->Between(Told, Told + 1, false));
  EXPECT_FALSE(clock->Between(Told - 1, Told, false));
  EXPECT_TRUE(clock->Between(INT64_MIN, INT64_MAX, false));
}

TEST(ServerDateTime, WritesJapansReadings) {
  EXPECT_EQ(ServerDateTime::FromUnixTimeToString(0), "1970/01/01 09:00:00");
  // 54000 s are 15 hours, and nine more make it midnight of the next day.
  EXPECT_EQ(ServerDateTime::FromUnixTimeToDateString(54000), "1970/01/02");
  EXPECT_EQ(ServerDateTime::FromUnixTimeToStringHHmm(54000), "00:00");
  EXPECT_EQ(ServerDateTime::FromUnixTimeToString(INT64_MAX), "9999/12/31 23:59:59");
}

TEST(ServerDateTime, ReadsDatesLeniently) {
  const local_days day(2024y / 2 / 29);
  EXPECT_EQ(ParseDateTime("2024/02/29"), day);
  EXPECT_EQ(ParseDateTime(" 2024/2/29 7:05 "), day + 7h + 5min);
  EXPECT_EQ(ParseDateTime("2024-02-29T23:59:58"), day + 24h - 2s);
  // 258 would pass as February if the month were cut to eight bits, since 258 - 256 = 2.
  for (const char* bad :
       {"", "2023/02/29", "2024/258/1", "0/1/1", "2024/1/1 24:00", "2024/1/1 12", "2024/1/1 1:2:3Z"}) {
    EXPECT_EQ(ParseDateTime(bad), std::nullopt) << bad;
  }
  EXPECT_THAT([] { ServerDateTime::FromString("x"); },
              testing::ThrowsMessage<std::invalid_argument>("date string format error!! date=x"));
}

}  // namespace
}  // namespace Qel
