/*
 * Turns the content tree into the output tree: the groups named in the rules go through
 * GroupPacker, while files under web/ are baked or copied as they are. Pack gathers all outputs in
 * memory before it writes the first of them, and removes leftovers last. PackIfChanged wraps it in
 * a folder lock and keeps a digest of the input in .state, by which a later call can tell that
 * there is nothing to do.
 */
#include "tools/pack/Packer.h"

#include <set>

#include "engine/crypto/Digest.h"
#include "engine/storage/Files.h"
#include "engine/storage/FolderLock.h"
#include "tools/pack/BakeCache.h"
#include "tools/pack/GroupPacker.h"

namespace Qel {
namespace {

using namespace Packing;

constexpr std::string_view RulesFile = "groups.json";
constexpr std::string_view WebFolder = "web/";

std::map<std::string, GroupRules> ReadRules(const SourceTree& served) {
  const std::string file(RulesFile);
  const Json json = Json::Parse(AsText(served.Read(file)));
  FieldReader reader(file, [](std::string_view) { return nullptr; });
  std::map<std::string, GroupRules> groups;
  for (const Json::Member& group : json.AsObject()) reader.ReadRecord(AnyRecord(groups[group.name]), group.value);
  // Checked after the loop, so the reader has gone through all the groups before the pack is given
  // up.
  if (reader.HasErrors()) throw AssetError(file + " has mistakes");
  return groups;
}

// Removes files only where the packer writes, because the output folder may hold other platforms and other files.
void RemoveAllBut(const std::set<std::string>& current, const PackOptions& options, PackReport& report) {
  const SourceTree output(options.output);
  for (const std::string& path : output.Paths()) {
    // The slash keeps a folder such as "linux2/" from counting as part of the platform "linux".
    const bool isOurs = path.starts_with(options.platform + "/") || path.starts_with(WebFolder);
    if (!isOurs || current.contains(path)) continue;
    std::filesystem::remove(options.output / path);
    report.removed.push_back(path);
  }
}

// Changes with any file's name, size or time, and with the program.
std::string StateOf(const PackOptions& options) {
  std::string state = ProgramStamp() + options.platform + options.catalogKey;
  for (const char* name : {"served", "builtin"}) {
    const std::filesystem::path folder = options.content / name;
    const SourceTree tree(folder);
    for (const std::string& path : tree.Paths()) {
      const std::filesystem::directory_entry file(folder / path);
      state += fmt::format("{} {} {}\n", path, file.file_size(), file.last_write_time().time_since_epoch().count());
    }
  }
  return Sha256Hex(AsBytes(state));
}

}  // namespace

PackReport PackIfChanged(const PackOptions& options) {
  const FolderLock lock(options.output);
  // Taken before packing: if a file is edited meanwhile, the stored digest is the older one and
  // the next call packs again.
  const std::string state = StateOf(options);
  const std::filesystem::path stateFile = options.output / ".state";
  if (ReadFile(stateFile) == ToBytes(state)) return {};
  std::filesystem::remove(stateFile);  // a pack that fails or is interrupted must not count as the last good one
  PackReport report = Pack(options);
  if (report.problems.empty()) ReplaceFile(stateFile, AsBytes(state));  // else the next call tells them again
  return report;
}

PackReport Pack(const PackOptions& options) {
  const SourceTree served(options.content / "served");
  const SourceTree builtin(options.content / "builtin");
  const std::map<std::string, GroupRules> groups = ReadRules(served);

  PackReport report;
  std::vector<OutputFile> files;
  for (const auto& [name, rules] : groups) {
    std::ranges::move(GroupPacker(options, name, rules, builtin).Pack(report), std::back_inserter(files));
  }
  // The += extends the last name instead of adding a folder: "play/content" becomes
  // "play/content.bakes", a sibling that RemoveAllBut doesn't reach.
  const BakeCache cache(served, builtin, std::filesystem::path(options.output) += ".bakes");
  for (const std::string& path : served.Paths()) {
    if (path.starts_with(WebFolder)) {
      const Baker* baker = Baker::For(path);
      files.push_back(baker ? OutputFile{baker->AssetPath(path), cache.Bake(*baker, path).bytes}
                            : OutputFile{path, served.Read(path)});
    } else if (path != RulesFile && !groups.contains(path.substr(0, path.find('/')))) {
      report.problems.push_back(fmt::format("{}: it lies in no group of {}", path, RulesFile));
    }
  }

  std::set<std::string> current;
  for (const OutputFile& file : files) {
    // Comes before the comparison, because RemoveAllBut would otherwise delete the files that
    // needn't be written again.
    current.insert(file.path);
    if (ReadFile(options.output / file.path) == file.bytes) continue;
    ReplaceFile(options.output / file.path, file.bytes);
    report.written.push_back(file.path);
  }
  RemoveAllBut(current, options, report);
  return report;
}

}  // namespace Qel
