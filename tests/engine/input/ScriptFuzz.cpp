/*
 * Checks that arbitrary bytes either parse as an input script or are refused with a ScriptError.
 */
#include "engine/base/Bytes.h"
#include "engine/input/InputScript.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  try {
    Qel::InputScript::Parse(Qel::AsText({data, size}));
  } catch (const Qel::ScriptError&) {
  }
  return 0;
}
