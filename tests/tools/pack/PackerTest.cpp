/*
 * Packs a small content folder and reads the result back through the catalog and the bundles. The
 * content is a chain: a prefab in A uses one in B, which refers to the whole folder C. The tests
 * change single files and pack again, to see which bundles are written, which sources are baked
 * and which mistakes are reported.
 */
#include "engine/assets/Baker.h"
#include "engine/bundle/AssetCatalog.h"
#include "engine/bundle/Bundle.h"
#include "engine/storage/Files.h"
#include "tests/support/EngineTest.h"
#include "tools/pack/Packer.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Lists the names in the scene that its file names.
Bytes BakeNames(BakeSource& source) {
  // The source holds nothing but the path of a scene. Loading it through the BakeSource lets the
  // packer know what the result depends on.
  const auto scene = source.LoadOther(std::string(AsText(source.File().bytes))).As<Template>();
  std::string names;
  for (const auto& child : scene->Root().Children()) names += child.name + " ";
  return ToBytes(names);
}
const Baker baker(".namesource", ".txt", &BakeNames);

class PackerTest : public EngineTest {
 protected:
  PackerTest() {
    // A is to be encrypted and C fetched on demand; B has neither mark and serves as the contrast.
    Write("groups.json", R"({"default": {"assetKey": "sixteen  letters", "encrypted": ["A/"], "onDemand": ["C/"]}})");
    Write("default/A/a.prefab", R"({"children": [{"template": "@B/b.prefab"}]})");
    Write("default/B/b.prefab", R"({"children": [{"folder": "@C/"}]})");
    Write("default/C/c.prefab", "{}");
    Write("web/index.html", "<p>");
  }

  void Write(const std::string& path, std::string_view text) { folder.Write("content/served/" + path, text); }
  AssetCatalog Catalog() const {
    return AssetCatalog::FromFile(*ReadFile(group / CatalogFileName), AsBytes(options.catalogKey));
  }
  std::string FirstAssetOf(const AssetCatalogEntry& entry) const {
    return std::string(AsText(Bundle::Map(group / entry.name, entry.crc)->Items().at(0).bytes));
  }

  // Has to stand before `group`, which is built from options.output.
  const PackOptions options{.content = folder.path / "content", .output = folder.path / "packed"};
  const std::filesystem::path group = options.output / "linux/default";
};

TEST_F(PackerTest, EachFolderIsABundleThatListsAllItNeeds) {
  EXPECT_THAT(Pack(options).problems, IsEmpty());
  const auto entries = Catalog().entries;
  ASSERT_EQ(entries.size(), 3u);
  EXPECT_THAT(entries[0].assets, ElementsAre("Assets/Game/Bundle/Resources/A/a.prefab"));
  // A names only B, but C is listed too: dependencies include the indirect ones.
  EXPECT_THAT(entries[0].dependencies, ElementsAre(entries[1].name, entries[2].name));
  EXPECT_TRUE(entries[0].encrypted && !entries[1].encrypted);
  EXPECT_TRUE(entries[1].predownload && !entries[2].predownload);
  EXPECT_EQ(FirstAssetOf(entries[2]), "{}");
}

TEST_F(PackerTest, TheSameInputGivesTheSameBytesAndAChangeTouchesOneBundle) {
  const PackOptions elsewhere{options.content, folder.path / "other"};
  Pack(elsewhere);
  for (const std::string& path : Pack(options).written) {
    EXPECT_EQ(ReadFile(options.output / path), ReadFile(elsewhere.output / path)) << path;
  }
  // Nothing has changed since the last run, so nothing is written.
  EXPECT_THAT(Pack(options).written, IsEmpty());

  Write("default/C/c.prefab", R"({"name": "new"})");
  std::filesystem::remove(options.content / "served/web/index.html");
  const PackReport report = Pack(options);
  // Although A and B depend on C, only C's bundle is written again, along with the catalog and its
  // hash.
  EXPECT_THAT(report.written, ElementsAre(HasSubstr("/c_"), HasSubstr("_catalog.cebin"), HasSubstr("_hash.txt")));
  EXPECT_THAT(report.removed, ElementsAre("web/index.html"));
}

TEST_F(PackerTest, TellsTheMistakesOfTheContent) {
  folder.Write("content/builtin/Kit/x.mat", "{}");
  // The reference to A closes a circle, and the path that climbs out of the content is refused.
  // The one to the builtin Kit is valid and must not show up among the problems.
  Write("default/C/c.prefab", R"({"a": "@A/a.prefab", "b": "@Kit/x.mat", "c": "@../../secret.txt"})");
  Write("default/D/d.scene", "{");
  Write("stray/e.txt", "");
  EXPECT_THAT(Pack(options).problems,
              ElementsAre(HasSubstr("default/C/c.prefab: @../../secret.txt is neither"), HasSubstr("d.scene: line 1"),
                          HasSubstr("A/a.prefab > B/b.prefab > C/c.prefab > A/a.prefab"), HasSubstr("in no group")));
}

TEST_F(PackerTest, BakesAgainOnlyWhenSomethingThatTheBakerSawHasChanged) {
  Write("default/D/names.namesource", "B/b.prefab");
  // Each call packs, so it also sets the state that the next call is compared with.
  const auto bakes = [&] { return !Pack(options).baked.empty(); };
  EXPECT_TRUE(bakes());
  EXPECT_THAT(Catalog().entries.back().assets, ElementsAre(testing::EndsWith("D/names.txt")));
  Write("default/A/a.prefab", "{}");
  // The baker loaded B and, through it, C, but never A.
  EXPECT_FALSE(bakes());
  Write("default/C/c.prefab", R"({"name": "changed"})");
  EXPECT_TRUE(bakes());
  // B refers to the folder, so a new file in it matters even though no existing file was touched.
  Write("default/C/added.prefab", "{}");
  EXPECT_TRUE(bakes());
  // The added prefab has no name of its own and goes by its file name. BakeNames puts a blank
  // after each name, hence the one at the end.
  EXPECT_EQ(FirstAssetOf(Catalog().entries.back()), "added changed ");

  Write("default/D/names.namesource", "B/none.prefab");
  EXPECT_THAT(Pack(options).problems, ElementsAre(HasSubstr("B/none.prefab: there is no such file")));
}

}  // namespace
}  // namespace Qel
