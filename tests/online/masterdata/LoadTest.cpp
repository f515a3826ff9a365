/*
 * Drives single catalogues, mostly the GangTeam table, against the home server to pin down when a
 * load asks the server, what survives a failure and what happens to the copy on disk. Failure
 * turns a load into the kind of its ParamException, and Copy reads the encrypted file. A load soon
 * after a successful one sends nothing, so a test that needs a new request first calls
 * LetAMinutePass, StartAgain or Delete.
 */
#include "core/StoragePassword.h"
#include "engine/crypto/Cipher.h"
#include "engine/storage/Files.h"
#include "online/masterdata/LocalCopy.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/GangTeam.pb.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/online/masterdata/ServedTest.h"

namespace Qel {
namespace {

using Fault = HomeServer::Fault;
using Kind = ParamException::Kind;

// Sends no bytes and keeps the connection open, so that only a time-out can end the request.
const Fault::Stream silence{.staysOpen = true};

// One catalogue against the server.
class Load : public ServedTest {
 protected:
  static GangTeamCatalog& Teams() { return *GangTeamCatalog::I(); }

  // Nothing if it succeeds.
  std::optional<Kind> Failure(bool useCache = false) { return FailureOf(Teams().Load(useCache)); }
  // Catches ParamException alone. Another exception leaves the helper and fails the test.
  std::optional<Kind> FailureOf(Task<> load) {
    try {
      Await(std::move(load));
      return std::nullopt;
    } catch (const ParamException& error) {
      return error.kind;
    }
  }
  // Every write has a salt of its own, so an equal file is one that was not written again.
  std::optional<Bytes> Copy() { return Await(ReadFileAsync(LocalCopy::PathOf("GangTeam"))); }
};

TEST_F(Load, AsksAtMostOnceAMinuteAndNotAtAllForWhoTakesTheCache) {
  const Task<> cancelled = Teams().Load(false);
  const Task<> overlapping = Teams().Load(false);
  // Both loads share one request, and cancelling the first must not take it from the second. With
  // the two calls of Failure that follow, four loads make one request.
  cancelled.Cancel();
  EXPECT_EQ(Failure(), std::nullopt);
  EXPECT_EQ(FailureOf(overlapping), std::nullopt);
  EXPECT_EQ(Failure(), std::nullopt);
  EXPECT_EQ(TakeRequests(), 1);

  LetAMinutePass();
  Failure(true);
  EXPECT_EQ(TakeRequests(), 0);
  MasterConfig::I()->avoidCache = true;
  Failure(true);
  EXPECT_EQ(TakeRequests(), 1);
}

TEST_F(Load, AChangedTextArrivesWithTheNextLoadAndNeverVanishes) {
  const auto load = [] { return ParamTextCatalog::I()->Load(TextType::TextUICommon, false); };
  Await(load());
  // A reference on purpose: the last line of the test reads it after the reload, so the old string
  // must outlive its replacement.
  const std::string& shown = TextOf(TextUICommon::TX_HOME_COMMON_YES);
  content.Write("TextUICommon_jp.json", R"({"TX_HOME_COMMON_YES": "うん"})");
  LetAMinutePass();

  Spoil(Fault::Status{500});
  EXPECT_THROW(Await(load()), ParamException);
  // The failed load did not start a new minute, so this one asks at once. While it runs, IsLoaded
  // is false but the old text can still be read.
  const Task<> reload = load();
  EXPECT_FALSE(ParamTextCatalog::I()->IsLoaded(TextType::TextUICommon));
  EXPECT_EQ(TextOf(TextUICommon::TX_HOME_COMMON_YES), "はい");

  Await(reload);
  EXPECT_EQ(TextOf(TextUICommon::TX_HOME_COMMON_YES), "うん");
  EXPECT_EQ(shown, "はい");
}

TEST_F(Load, ABadAnswerLeavesTableAndCopyAndTheRetryAsksAgain) {
  ASSERT_EQ(Failure(), std::nullopt);
  const auto rows = Teams().List();
  const auto copy = Copy();
  // The first body announces a field of 127 bytes and brings four, so it cannot parse. The last
  // answer promises 9 bytes and sends one, which counts as a network failure and not as a parse
  // error.
  const std::pair<decltype(Fault::action), Kind> cases[] = {
      {Fault::Body{"\x12\x7F cut"}, Kind::Parse},
      {Fault::Status{404}, Kind::Network},
      {Fault::Status{503, "until noon"}, Kind::Maintenance},
      {Fault::Stream{"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n\x12"}, Kind::Network},
  };
  // Once is enough for all four cases, because a failed load does not hold back the next request.
  LetAMinutePass();
  for (const auto& [fault, kind] : cases) {
    Spoil(fault);
    EXPECT_EQ(Failure(), kind) << fault.index();
    EXPECT_TRUE(Teams().IsLoaded());
    // Equal addresses show that the table was left alone and not rebuilt with the same rows.
    EXPECT_EQ(Teams().List().data(), rows.data());
  }
  EXPECT_EQ(Copy(), copy);
}

TEST_F(Load, ATimeOutIsTriedOnceMoreAndThenFailsOnlyWithoutRows) {
  const auto failureInSilence = [&] {
    Spoil(silence, 2);
    const Task<> load = Teams().Load(false);
    for (int attempt = 0; attempt < 2; ++attempt) {
      // The request must have reached the server before time jumps by 2.1 seconds, which runs that
      // attempt into its time-out. The second round does the same for the retry.
      RunUntil([&] { return TakeRequests() == 1; });
      RunFrames(1, 2.1);
    }
    return FailureOf(load);
  };
  EXPECT_EQ(failureInSilence(), Kind::Network);
  EXPECT_THROW(Teams().List(), ParamException);

  GiveRows(Teams(), {"id: 1"});
  EXPECT_EQ(failureInSilence(), std::nullopt);
  EXPECT_EQ(Teams().List().size(), 1);
}

TEST_F(Load, ADamagedCopyIsFetchedAgain) {
  ASSERT_EQ(Failure(), std::nullopt);
  const size_t rowCount = Teams().List().size();
  const Bytes sound = *Copy();
  const Bytes store = DecryptWithPassword(sound, StoragePassword());
  Bytes changedRow = store;
  changedRow.back() ^= 1;  // it still parses
  // In order: an empty file, one cut inside a cipher block, one short of a whole block, one under
  // a foreign password, and one that decrypts and parses but has a changed row.
  const Bytes damaged[] = {
      {},
      Bytes(sound.begin(), sound.end() - 5),
      Bytes(sound.begin(), sound.end() - AesBlockSize),
      EncryptWithPassword(store, "stranger"),
      EncryptWithPassword(changedRow, StoragePassword()),
  };
  for (const Bytes& file : damaged) {
    StartAgain();
    ReplaceFile(LocalCopy::PathOf("GangTeam"), file);
    ASSERT_EQ(Failure(), std::nullopt);
    EXPECT_EQ(Teams().List().size(), rowCount);
    // Compared after decryption, since a file written anew differs in its salt.
    EXPECT_EQ(DecryptWithPassword(*Copy(), StoragePassword()), store) << file.size();
  }
}

TEST_F(Load, AfterDeleteTheRowsStayAndEverythingIsFetchedAtOnce) {
  ASSERT_EQ(Failure(), std::nullopt);
  Teams().Delete();
  EXPECT_EQ(Copy(), std::nullopt);
  EXPECT_FALSE(Teams().List().empty());

  ASSERT_EQ(Failure(), std::nullopt);
  EXPECT_NE(Copy(), std::nullopt);
}

TEST_F(Load, AnOpaqueDigestOrNoneIsTakenAsItIs) {
  ::GangTeam::Store store;
  store.add_items()->set_id(77);
  for (const bool hasMeta : {false, true}) {
    if (hasMeta) store.mutable_meta()->set_digest("sha256:of another recipe");
    Spoil(Fault::Body{store.SerializeAsString()});
    EXPECT_EQ(Failure(), std::nullopt);
    EXPECT_NE(Teams().FindById(77), nullptr);

    // The next real answer replaces the whole table, so row 77 goes.
    LetAMinutePass();
    EXPECT_EQ(Failure(), std::nullopt);
    EXPECT_EQ(Teams().FindById(77), nullptr);
    LetAMinutePass();
  }
}

}  // namespace
}  // namespace Qel
