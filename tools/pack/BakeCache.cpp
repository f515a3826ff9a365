/*
 * Bakes source files, and reuses an earlier result while nothing that went into it has changed.
 * Bake asks FindCached first; failing that, it runs the baker on a Batch, which serves files and
 * folder lists and records their paths. The result is stored with a note of the digests of the
 * program, the result and the inputs, which FindCached later compares with the present ones.
 */
#include "tools/pack/BakeCache.h"

#include <algorithm>
#include <set>

#include <fmt/format.h>
#include <link.h>

#include "engine/assets/AssetStore.h"
#include "engine/crypto/Digest.h"
#include "engine/object/Own.h"
#include "engine/storage/Files.h"

namespace Qel::Packing {
namespace {

constexpr std::string_view NoteExtension = ".inputs";

}  // namespace

const std::string& ProgramStamp() {
  static const std::string stamp = [] {
    // A sorted set, so the order in which the libraries were loaded doesn't change the stamp.
    std::set<std::string> times;
    const auto add = [](dl_phdr_info* library, size_t, void* times) {
      const std::filesystem::path file = library->dlpi_name;
      const std::string name = file.filename();
      if (name.starts_with("libengine_") || name.starts_with("libtools_pack")) {
        const auto time = std::filesystem::last_write_time(file).time_since_epoch().count();
        static_cast<std::set<std::string>*>(times)->insert(fmt::format("{} {}", name, time));
      }
      // Anything but zero would end the walk over the libraries.
      return 0;
    };
    dl_iterate_phdr(add, &times);
    return Sha256Hex(AsBytes(fmt::format("{}", fmt::join(times, "\n"))));
  }();
  return stamp;
}

// One run of a baker: provides files and assets, and records which were used.
class BakeCache::Batch final : public AssetStore, public BakeSource {
 public:
  Batch(const BakeCache& cache, const std::string& path) : cache(cache), file(ReadOther(path)) {}

  const AssetData& File() const override { return file; }

  AssetData ReadOther(const std::string& path) override {
    // Recorded before the read, so that a file which can't be read still counts as an input.
    inputs.insert(path);
    return AssetData::Owning(path, cache.Read(path));
  }

  AssetRef<Asset> LoadOther(const std::string& path) override {
    return ReadNow(path, [this](const std::string& wanted) -> std::optional<AssetData> {
      // Paths that a baker of this group reads or makes get no data here, and are not recorded;
      // the raw source would not be the finished asset.
      if (cache.IsBaked(wanted)) return std::nullopt;
      return ReadOther(wanted);
    });
  }

  Json Digests() const {
    Json digests = Json::Members();
    for (const std::string& input : inputs) digests.Set(input, cache.DigestOf(input));
    return digests;
  }

 private:
  Task<AssetData> Fetch(std::string path) override { co_return ReadOther(path); }

  std::vector<std::string> List(const std::string& folder) const override {
    inputs.insert(folder);
    return cache.List(folder);
  }

  const BakeCache& cache;
  // Must stay above `file`: members are initialised in this order, and reading `file` already
  // inserts its path here. Mutable because List is const.
  mutable std::set<std::string> inputs;
  const AssetData file;
};

BakeCache::Result BakeCache::Bake(const Baker& baker, const std::string& path) const {
  if (std::optional<Bytes> kept = FindCached(path)) return {std::move(*kept)};
  const Own<Batch> batch = MakeOwn<Batch>(*this, path);
  Bytes bytes = baker.bake(*batch);

  Json note;
  note.Set("program", ProgramStamp());
  note.Set("result", Sha256Hex(bytes));
  note.Set("inputs", batch->Digests());
  // The result goes before its note. If the run ends between the two, the old note doesn't match a
  // changed result, and the file is baked again.
  ReplaceFile(cacheFolder / path, bytes);
  ReplaceFile((cacheFolder / path) += NoteExtension, AsBytes(note.ToPrettyText()));
  return {std::move(bytes), true};
}

std::optional<Bytes> BakeCache::FindCached(const std::string& path) const {
  // `+=` adds to the name without a separator: "ui/a.png" has its note in "ui/a.png.inputs".
  const std::optional<Bytes> noteText = ReadFile((cacheFolder / path) += NoteExtension);
  const std::optional<Bytes> bytes = ReadFile(cacheFolder / path);
  if (!noteText || !bytes) return std::nullopt;
  try {
    const Json note = Json::Parse(AsText(*noteText));
    const auto isUnchanged = [this](const Json::Member& input) { return input.value.AsText() == DigestOf(input.name); };
    // The inputs come last, so they are read and hashed only if program and result still match.
    const bool isCurrent = note.At("program").AsText() == ProgramStamp() &&
                           note.At("result").AsText() == Sha256Hex(*bytes) &&
                           std::ranges::all_of(note.At("inputs").AsObject(), isUnchanged);
    return isCurrent ? bytes : std::nullopt;
  } catch (const JsonError&) {
    // A note that can't be parsed counts as no note, which leads to a new bake.
    return std::nullopt;
  }
}

// A missing file is an input too, and so is the list of names in a folder.
std::string BakeCache::DigestOf(const std::string& input) const {
  // The closing slash marks a folder. Its digest covers the names alone, so it changes when a file
  // is added or removed, not when one is edited.
  if (input.ends_with('/')) return Sha256Hex(AsBytes(fmt::format("{}", fmt::join(List(input), "\n"))));
  // "missing" can't equal a SHA-256 digest, so the result becomes stale once the file appears.
  return group.Has(input) || builtin.Has(input) ? Sha256Hex(Read(input)) : "missing";
}

Bytes BakeCache::Read(const std::string& path) const { return (group.Has(path) ? group : builtin).Read(path); }

std::vector<std::string> BakeCache::List(const std::string& folder) const {
  std::vector<std::string> paths;
  for (const SourceTree* tree : {&group, &builtin}) {
    // One file of the group in a folder hides the whole built-in folder of that name, whereas Read
    // chooses between the trees file by file.
    if (!paths.empty()) break;
    std::ranges::copy_if(tree->Paths(), std::back_inserter(paths),
                         [&](auto& path) { return FolderOf(path) == folder; });
  }
  return paths;
}

bool BakeCache::IsBaked(const std::string& assetPath) const {
  return std::ranges::any_of(group.Paths(), [&](const std::string& source) {
    const Baker* baker = Baker::For(source);
    return baker && (source == assetPath || baker->AssetPath(source) == assetPath);
  });
}

}  // namespace Qel::Packing
