#include "tools/homeserver/ContentTree.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/storage/Files.h"

namespace Qel::Serving {
namespace {

namespace fs = std::filesystem;

std::optional<std::string> PercentDecoded(std::string_view text) {
  constexpr size_t EscapeLength = 3;
  constexpr int Hexadecimal = 16;
  std::string decoded;
  while (!text.empty()) {
    const std::string_view letter = text.substr(0, text.front() == '%' ? EscapeLength : 1);
    uint8_t byte = letter.front();
    if (byte == '%') {
      const char* end = letter.data() + letter.size();
      if (letter.size() < EscapeLength || std::from_chars(&letter[1], end, byte, Hexadecimal).ptr != end) return {};
    }
    if (byte == 0) return {};
    decoded.push_back(static_cast<char>(byte));
    text.remove_prefix(letter.size());
  }
  return decoded;
}

std::optional<fs::path> FindFile(const fs::path& root, std::string_view urlPath) {
  const auto decoded = PercentDecoded(urlPath);
  std::error_code error;
  const fs::path top = fs::canonical(root, error);
  if (!decoded || error) return {};
  fs::path name = fs::path(*decoded).relative_path();
  if (!name.has_filename()) name = name.parent_path();  // a page's address may end in a slash
  const fs::path file = fs::canonical(top / name, error);
  if (error || !fs::is_regular_file(file, error)) return {};
  const bool inside = std::mismatch(top.begin(), top.end(), file.begin(), file.end()).first == top.end();
  return inside ? std::optional(file) : std::nullopt;
}

}  // namespace

Answer ServeFile(const fs::path& root, std::string_view urlPath) {
  const auto file = FindFile(root, urlPath);
  const auto bytes = file ? ReadFile(*file) : std::nullopt;
  if (!bytes) return {.status = Answer::NotFound};
  return {.body = std::string(AsText(*bytes))};
}

}  // namespace Qel::Serving
