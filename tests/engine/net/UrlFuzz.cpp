/*
 * Feeds arbitrary bytes through the escaping and resolving of addresses, and aborts when a round
 * trip changes the text or a resolved address holds a space or line break.
 */
#include <cstdlib>

#include "engine/base/Bytes.h"
#include "engine/net/NetError.h"
#include "engine/net/Url.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  const std::string_view text = AsText({data, size});
  if (UnescapeUrl(EscapeUrl(text)) != text) std::abort();
  std::optional<Url> url;
  try {
    url = Url::Parse("http://host/a/b?c").Resolve(text);
  } catch (const NetError&) {
    return 0;
  }
  if (Url::Parse(url->Text()) != *url || url->Text().find_first_of(" \r\n") != std::string::npos) std::abort();
  url->Path();
  return 0;
}
