/*
 * Keeps a random identifier in a file of the data folder, so that later runs get the same one.
 */
#include "engine/platform/desktop/Identifier.h"

#include <algorithm>
#include <system_error>

#include "engine/base/Log.h"
#include "engine/crypto/Cipher.h"
#include "engine/crypto/Encoding.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

constexpr size_t ByteCount = 8;

bool IsIdentifier(std::string_view text) {
  // Eight bytes make 16 lowercase hex digits; a trailing line break or a capital letter makes the
  // file's text invalid, and it is then replaced.
  return text.size() == 2 * ByteCount && text.find_first_not_of("0123456789abcdef") == std::string_view::npos;
}

}  // namespace

std::string PersistentIdentifier(std::string_view fileName) {
  const std::filesystem::path path = Folders::Data() / fileName;
  // Drawn before the file is touched, so there is a value to return even if reading or writing
  // throws.
  const std::string drawn = ToHex(SecureRandomBytes(ByteCount));
  try {
    const std::optional<Bytes> kept = ReadFile(path);
    if (kept && IsIdentifier(AsText(*kept))) return std::string(AsText(*kept));
    ReplaceFile(path, AsBytes(drawn));
  } catch (const std::system_error& error) {
    Log::Warning("an identifier will not outlast this run: {}", error.what());
  }
  return drawn;
}

}  // namespace Qel
