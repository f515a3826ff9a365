/*
 * Feeds an HttpReader with answers cut into pieces and aborts if the body outgrows its limit. A
 * NetError counts as a proper refusal.
 */
#include <cstdlib>

#include "engine/net/detail/HttpReader.h"

// The first byte picks how the answer begins, the second into what pieces it is cut.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  constexpr size_t MaxBodySize = 100;
  constexpr std::string_view Beginnings[] = {
      "", "HTTP/1.1 ", "HTTP/1.1 200 OK\r\n",
      "HTTP/1.1 200 OK\r\nContent-Length: ", "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n"};
  if (size < 2) return 0;
  // Gives 1 to 256. A size of 0 would keep the loop below from moving on.
  const size_t pieceSize = data[1] + 1;
  HttpReader reader(MaxBodySize);
  try {
    reader.Add(AsBytes(Beginnings[data[0] % std::size(Beginnings)]));
    for (size_t at = 2; at < size && !reader.IsDone(); at += pieceSize) {
      reader.Add({data + at, std::min(pieceSize, size - at)});
    }
    // An answer may be one that ends only with its connection, so the end is reported as well.
    if (!reader.IsDone()) reader.End(true);
  } catch (const NetError&) {
  }
  if (reader.Response().body.size() > MaxBodySize) std::abort();
  return 0;
}
