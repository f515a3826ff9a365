/*
 * Compresses and expands whole buffers in memory with zlib. Deflate reserves its output once, from
 * zlib's upper bound, while Inflate can't know the size and grows its output in steps up to the
 * caller's limit. In both, a Finally releases zlib's state on every way out, exceptions included.
 */
#include "engine/crypto/Deflate.h"

#include <algorithm>
#include <limits>

#include <fmt/format.h>
#define ZLIB_CONST
#include <zlib.h>

#include "engine/base/Finally.h"

namespace Qel {
namespace {

// Negative window bits tell zlib to leave out header and checksum.
constexpr int RawWindowBits = -MAX_WBITS;
constexpr int DefaultMemoryLevel = 8;
constexpr size_t ExpectedRatio = 4;
constexpr size_t LargestBuffer = std::numeric_limits<uInt>::max();

z_stream StreamOver(ByteView input) {
  // Half the range of uInt leaves room for deflateBound, which can exceed the input's size.
  if (input.size() > LargestBuffer / 2) throw CryptoError("too many bytes for one Deflate stream");
  return {.next_in = input.data(), .avail_in = static_cast<uInt>(input.size())};
}

// Grows `output` to `size` and lets the stream continue writing where it stopped.
void Grow(Bytes& output, size_t size, z_stream& stream) {
  output.resize(size);
  // The resize may have moved the bytes, so the old pointer can't be kept.
  stream.next_out = output.data() + stream.total_out;
  stream.avail_out = static_cast<uInt>(size - stream.total_out);
}

}  // namespace

Bytes Deflate(ByteView plain) {
  z_stream stream = StreamOver(plain);
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, RawWindowBits, DefaultMemoryLevel, Z_DEFAULT_STRATEGY) !=
      Z_OK) {
    throw std::bad_alloc();
  }
  const Finally end([&] { deflateEnd(&stream); });
  Bytes output;
  Grow(output, deflateBound(&stream, plain.size()), stream);
  if (deflate(&stream, Z_FINISH) != Z_STREAM_END) throw CryptoError("the bytes could not be compressed");
  output.resize(stream.total_out);
  return output;
}

Bytes Inflate(ByteView compressed, size_t maxSize) {
  z_stream stream = StreamOver(compressed);
  if (inflateInit2(&stream, RawWindowBits) != Z_OK) throw std::bad_alloc();
  const Finally end([&] { inflateEnd(&stream); });

  // Allow one byte beyond the limit, to tell a stream that just fits from one that is too long.
  const size_t limit = std::min(maxSize, LargestBuffer - 1);
  Bytes output;
  int result = Z_OK;
  while (result == Z_OK) {
    if (stream.avail_out == 0) {
      // The first turn comes here too, as avail_out starts at 0. For 100 compressed bytes and a
      // limit of 1000, the sizes are 401, 803 and 1001.
      Grow(output, std::min(std::max(output.size() * 2, compressed.size() * ExpectedRatio), limit) + 1, stream);
    }
    result = inflate(&stream, Z_NO_FLUSH);
    if (stream.total_out > limit) throw CryptoError(fmt::format("the Deflate stream holds over {} bytes", limit));
  }
  // For a cut stream, inflate ends the loop with Z_BUF_ERROR and sets no message.
  if (result != Z_STREAM_END) {
    throw CryptoError(fmt::format("damaged Deflate stream: {}", stream.msg ? stream.msg : "it ends too early"));
  }
  output.resize(stream.total_out);
  return output;
}

}  // namespace Qel
