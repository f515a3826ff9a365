/*
 * Aborts when a date parsed from arbitrary text does not come back equal after being formatted and
 * parsed again.
 */
#include <cstdlib>

#include "engine/base/Bytes.h"
#include "online/net/ServerDateTime.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  const std::optional<DateTime> reading = ParseDateTime(AsText({data, size}));
  if (reading && ParseDateTime(FormatDateTime(*reading, ServerDateTime::DateTimeFormat)) != reading) std::abort();
  return 0;
}
