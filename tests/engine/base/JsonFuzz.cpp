#include <cstdlib>

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Qel::Json json;
  try {
    json = Qel::Json::Parse(Qel::AsText({data, size}));
  } catch (const Qel::JsonError&) {
    return 0;
  }
  Qel::Json::Parse(json.ToPrettyText());  // what was read can be written and read again
  return 0;
}
