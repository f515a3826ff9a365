/*
 * Feeds arbitrary bytes to Format and FormatValue as patterns. A FormatError is an accepted
 * refusal; another exception, or a text over 200 times as long as its pattern, ends the run.
 */
#include <cstdlib>

#include "engine/base/Bytes.h"
#include "engine/format/Format.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  constexpr size_t mostGrowth = 200;  // "{2:0}" may well give the 309 digits of the largest double
  const std::string_view pattern = Qel::AsText({data, size});
  try {
    const std::string text =
        Qel::Format(pattern, -12345, 0.0625f, 1.7e308, 5e-324, "text", std::chrono::local_seconds());
    if (text.size() > size * mostGrowth) std::abort();
  } catch (const Qel::FormatError&) {
  }
  try {
    Qel::FormatValue(-999.995, pattern);
  } catch (const Qel::FormatError&) {
  }
  return 0;
}
