/*
 * Checks the two ways of keeping records on the device: encrypted files written by tasks, and JSON
 * text in the preferences. The file tests save and load one account record, both awaited and
 * unawaited, and compare the raw bytes on disk with what loading returns. Restarts in between show
 * what has really been stored. Damaged or foreign content has to yield the defaults in both stores
 * and stay as it was after a load.
 */
#include "engine/crypto/Cipher.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "engine/storage/Preferences.h"
#include "online/user/AccountRecords.h"
#include "shell/storage/HomeStorage.h"
#include "shell/storage/LocalSaveData.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;
namespace fs = std::filesystem;

class HomeStorageTest : public EngineTest {
 protected:
  static Task<> Save(std::string code) { return HomeStorage::SaveObject(AuthData{std::move(code)}); }
  // The fallback is a word of its own, so that a record that was not read can be told from one
  // that holds an empty code.
  std::string Load() { return Await(HomeStorage::LoadObject(AuthData{"default"})).userCode; }
  size_t CopiesOf(const Bytes& content) const {
    return std::ranges::count_if(fs::directory_iterator(file.parent_path()),
                                 [&](const fs::path& path) { return ReadFile(path) == content; });
  }

  const fs::path file = Folders::Data() / "HOME_DATA/USER_CODE";
};

TEST_F(HomeStorageTest, ARecordOutlastsARestartAndIsNeverWrittenAlike) {
  EXPECT_EQ(Load(), "default");
  Await(Save("secret"));
  const Bytes first = *ReadFile(file);
  EXPECT_THAT(std::string(AsText(first)), Not(HasSubstr("secret")));
  EXPECT_EQ(Await(HomeStorage::LoadString(file)), R"({"UserCode":"secret"})");
  // Nobody waits for this write, yet the restart must not lose it. The text is the same as before,
  // so differing bytes show that the encryption varies from write to write.
  Save("secret").Ignore();
  Restart();
  EXPECT_NE(ReadFile(file), first);
  EXPECT_EQ(Load(), "secret");
}

TEST_F(HomeStorageTest, CallsTakeEffectInTheirOrder) {
  Save("first").Ignore();
  Save("").Ignore();
  EXPECT_EQ(Load(), "");
  Save("late").Ignore();
  HomeStorage::RemoveObjectFile<AuthData>();
  EXPECT_EQ(Load(), "default");
  // The file is already gone here; removing it again must neither fail nor take the following save
  // with it.
  HomeStorage::RemoveObjectFile<AuthData>();
  Save("new").Ignore();
  EXPECT_EQ(Load(), "new");
}

TEST_F(HomeStorageTest, MembersMayBeMissingOrUnknown) {
  Await(HomeStorage::SaveString(file, R"({"Other": 1})"));
  EXPECT_EQ(Load(), "default");
}

TEST_F(HomeStorageTest, AFileThatCannotBeReadGivesTheDefaultsAndIsNotOverwritten) {
  Await(HomeStorage::SaveString(file, "no record"));
  const Bytes noRecord = *ReadFile(file);
  // Cuts the encrypted file off after 32 bytes, while the next content is whole but encrypted with
  // another password.
  const Bytes cut(noRecord.begin(), noRecord.begin() + 32);
  const Bytes foreign = EncryptWithPassword(AsBytes(R"({"UserCode":"theirs"})"), "Other123");
  for (const Bytes& content : {noRecord, cut, foreign, Bytes()}) {
    ReplaceFile(file, content);
    EXPECT_EQ(Load(), "default");
    EXPECT_EQ(ReadFile(file), content);
    Await(Save("new"));
    EXPECT_EQ(Load(), "new");
  }
  // The record's own file now holds the new code, so the one copy found of each content was set
  // aside by the save that replaced it.
  for (const Bytes& content : {noRecord, cut, foreign, Bytes()}) EXPECT_EQ(CopiesOf(content), 1);
}

TEST_F(HomeStorageTest, AnUnreadFileThatHasGoneDoesNotFailTheWrite) {
  ReplaceFile(file, AsBytes("junk"));
  Load();
  // The failed load has left a file to set aside at the next save; with it gone, that step has
  // nothing to move.
  fs::remove(file);
  Await(Save("new"));
  EXPECT_EQ(Load(), "new");
}

TEST_F(HomeStorageTest, AWriteThatFailsSaysSo) {
  // A plain file takes the folder's place, so the record's path cannot be created and the error
  // must reach whoever awaits the save.
  ReplaceFile(file.parent_path(), AsBytes("a file where the folder should be"));
  EXPECT_THROW(Await(Save("lost")), std::system_error);
}

struct Scores : LocalSaveData<Scores> {
  static constexpr std::string_view SaveDataKey = "Scores";
  // One list of names and members serves both reading and writing, so the names given here are the
  // keys in the stored JSON.
  void Fields(FieldVisitor& f) {
    f("best", best);
    f("seen", seen);
  }

  int best = 5;
  std::vector<int> seen;
};

using LocalSaveDataTest = EngineTest;

TEST_F(LocalSaveDataTest, IsWrittenOnlyBySave) {
  Scores scores = Scores::Load();
  EXPECT_FALSE(Preferences::I()->Has("Scores"));
  scores.seen = {1, 2};
  scores.Save();
  Restart();
  EXPECT_EQ(Preferences::I()->GetText("Scores"), R"({"best":5,"seen":[1,2]})");
  EXPECT_THAT(Scores::Load().seen, ElementsAre(1, 2));
}

TEST_F(LocalSaveDataTest, BearsOtherLayoutsAndDamage) {
  // An unknown member is ignored and an absent one keeps its default. In the last case best is
  // readable as 9, but the wrong type of seen discards the whole record, so 5 is expected.
  for (const auto& [stored, best] :
       {std::pair(R"({"best": 9, "old": 1})", 9), {"{}", 5}, {"{best", 5}, {R"({"best": 9, "seen": "x"})", 5}}) {
    Preferences::I()->SetText("Scores", stored);
    EXPECT_EQ(Scores::Load().best, best) << stored;
    EXPECT_EQ(Preferences::I()->GetText("Scores"), stored);
  }
  TakeErrors();
}

}  // namespace
}  // namespace Qel
