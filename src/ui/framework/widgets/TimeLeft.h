#pragma once

#include <array>

#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"

namespace Qel {

// How long it is until `time`, in the largest unit that has passed at least once; empty if that time is over. `texts`
// are those for days, hours, minutes and seconds.
template <TextKey Key>
std::string TimeLeft(int64_t time, const std::array<Key, 4>& texts) {
  const int64_t seconds = time - ServerDateTime::I()->NowUnixTime();
  if (seconds < 0) return {};
  if (seconds >= SecondsOfADay) return TextOf(texts[0], seconds / SecondsOfADay);
  if (seconds >= 3600) return TextOf(texts[1], seconds / 3600);
  if (seconds >= 60) return TextOf(texts[2], seconds / 60);
  return TextOf(texts[3], seconds);
}

}  // namespace Qel
