/*
 * Feeds arbitrary bytes to the link parser and to the check for web addresses, and aborts when a
 * result breaks a rule.
 */
#include <cstdlib>

#include "engine/base/Bytes.h"
#include "engine/base/Utf8.h"
#include "engine/net/NetError.h"
#include "engine/platform/desktop/Launch.h"
#include "online/platform/ParsedData.h"

namespace Qel {
namespace {

// What a link holds goes into requests and onto the screen.
void Check(const ParsedData::Values& values) {
  for (const auto& [key, value] : values) {
    // Repaired text that equals its source was valid UTF-8 already.
    if (key.empty() || Utf8::Repaired(key) != key || Utf8::Repaired(value) != value) std::abort();
  }
}

}  // namespace
}  // namespace Qel

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  const std::string text(AsText({data, size}));
  Check(ParsedData::Parse(text));
  for (const std::string& link : {text, "jyrn://invite?" + text, "https://" + text}) {
    // A refused link becomes "http", which passes the checks below.
    const std::string opened = AsWebAddress(link).value_or("http");
    if (!opened.starts_with("http")) std::abort();
    for (const char letter : opened) {
      if (letter <= ' ' || letter > '~' || letter == '"' || letter == '`') std::abort();
    }
    // NetError is a proper refusal; any other exception escapes and ends the run.
    try {
      Check(ParsedData(link).data);
    } catch (const NetError&) {
    }
  }
  return 0;
}
