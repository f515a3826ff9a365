/*
 * Reads and replaces whole files with POSIX calls. ReplaceFile fills a draft beside the target,
 * flushes it, renames it over the target and then flushes the folder, so a reader finds either the
 * old content or the new. The asynchronous versions run the same functions as jobs, one at a time.
 */
#include "engine/storage/Files.h"

#include <algorithm>
#include <system_error>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

[[noreturn]] void Fail(std::string_view action, const std::filesystem::path& path) {
  throw std::system_error(errno, std::generic_category(), fmt::format("can't {} {}", action, path.string()));
}

void WriteAll(int file, ByteView content, const std::filesystem::path& path) {
  while (!content.empty()) {
    // May take only a part, or be interrupted by a signal before the first byte; the loop goes on
    // with the rest.
    const ssize_t written = write(file, content.data(), content.size());
    if (written < 0 && errno != EINTR) Fail("write", path);
    if (written > 0) content = content.subspan(written);
  }
}

// Makes a rename survive a power cut. Not every file system supports this; the file is in place either way.
void FlushFolder(const std::filesystem::path& folder) {
  const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return;
  fsync(handle);
  close(handle);
}

}  // namespace

std::optional<Bytes> ReadFile(const std::filesystem::path& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  // ENOTDIR means that a part of the path is no folder, so there is no such file either.
  if (file < 0 && (errno == ENOENT || errno == ENOTDIR)) return std::nullopt;
  if (file < 0) Fail("open", path);
  const Finally closing([file] { close(file); });

  struct stat status{};
  if (fstat(file, &status) != 0) Fail("read", path);
  Bytes content(status.st_size + 1);  // one extra byte, to reach the end of the file without growing
  size_t filled = 0;
  for (;;) {
    // A full buffer would ask for 0 bytes, and the answer 0 would look like the end of the file. A
    // file of 100 bytes starts with 101, and needs no growth unless it became longer meanwhile.
    if (filled == content.size()) content.resize(2 * filled);
    const ssize_t count = read(file, content.data() + filled, content.size() - filled);
    if (count == 0) break;
    if (count < 0 && errno != EINTR) Fail("read", path);
    if (count > 0) filled += count;
  }
  content.resize(filled);
  return content;
}

void ReplaceFile(const std::filesystem::path& path, ByteView content) {
  const std::filesystem::path folder = std::filesystem::absolute(path).parent_path();
  std::filesystem::create_directories(folder);
  // The draft must share the target's file system for the rename to work. ProfileLock finds drafts
  // that were left behind by this suffix.
  std::string draft = path.string() + ".new-XXXXXX";
  const int file = mkostemp(draft.data(), O_CLOEXEC);
  if (file < 0) Fail("write", path);
  const Finally closing([file] { close(file); });
  try {
    WriteAll(file, content, path);
    // Must precede the rename: otherwise a power cut could leave the new name with incomplete
    // content.
    if (fsync(file) != 0) Fail("write", path);
    if (rename(draft.c_str(), path.c_str()) != 0) Fail("replace", path);
  } catch (...) {
    unlink(draft.c_str());
    throw;
  }
  FlushFolder(folder);
}

Task<std::optional<Bytes>> ReadFileAsync(std::filesystem::path path) {
  return RunJob([path = std::move(path)] { return ReadFile(path); }, JobOrder::OneAtATime);
}

Task<> ReplaceFileAsync(std::filesystem::path path, Bytes content) {
  return RunJob([path = std::move(path), content = std::move(content)] { ReplaceFile(path, content); },
                JobOrder::OneAtATime);
}

void SetAsideFile(const std::filesystem::path& path, std::string_view state, std::string_view reason) {
  if (!std::filesystem::exists(path)) return;
  // Never overwrite a file that was set aside earlier: it may be the better of the two.
  std::filesystem::path aside = fmt::format("{}.{}", path.string(), state);
  // For "a.json" and "damaged" this tries a.json.damaged, a.json.damaged-2, a.json.damaged-3 and
  // so on.
  for (int number = 2; std::filesystem::exists(aside); ++number) {
    aside = fmt::format("{}.{}-{}", path.string(), state, number);
  }
  std::filesystem::rename(path, aside);
  Log::Warning("{} is {} ({}); it is kept as {}", path.string(), state, reason, aside.filename().string());
}

void SetAsideDamagedFile(const std::filesystem::path& path, std::string_view reason) {
  SetAsideFile(path, "damaged", reason);
}

bool StaysInside(std::string_view relativePath) {
  const std::filesystem::path path(relativePath);
  // Refuses each step "..", even in "a/../b", which would stay inside; a name like "a..b" passes.
  // System calls would take a zero byte as the end of the path.
  return !path.empty() && path.is_relative() && relativePath.find('\0') == std::string_view::npos &&
         std::ranges::none_of(path, [](const std::filesystem::path& step) { return step == ".."; });
}

}  // namespace Qel
