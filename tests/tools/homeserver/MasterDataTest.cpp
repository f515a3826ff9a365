#include <cstdlib>
#include <fstream>

#include <gmock/gmock.h>

#include "engine/format/Format.h"
#include "engine/storage/Folders.h"
#include "proto/tables/GangTeam.pb.h"
#include "proto/tables/KeyHash.h"
#include "proto/tables/ParamText.pb.h"
#include "tools/homeserver/MasterData.h"
#include "tools/homeserver/TableFile.h"

namespace Qel::Serving {
namespace {

static_assert(KeyHash("abc") == 1099313834 && KeyHash("JOIN_TEAM_CONFIRM") == -18637759);

class ServedTables : public testing::Test {
 protected:
  ~ServedTables() override { std::filesystem::remove_all(folder); }

  void Write(const std::string& name, std::string_view text) { std::ofstream(folder / (name + ".json")) << text; }
  Answer Ask(const std::string& name, const std::string& digest = "NONE") {
    ::master::Request request;
    request.set_name(name);
    request.set_digest(digest);
    return server.Respond(request.SerializeAsString());
  }
  template <class Store>
  Store Fetch(const std::string& name, const std::string& digest = "NONE") {
    Store store;
    EXPECT_TRUE(store.ParseFromString(Ask(name, digest).body));
    return store;
  }

  const std::filesystem::path folder = mkdtemp((testing::TempDir() + "tablesXXXXXX").data());
  MasterData server{folder};
};

TEST_F(ServedTables, AnswersWithNothingUntilTheRowsChange) {
  Write("GangTeam", R"([{"id": 1, "name": "JUNK", "closed": true}])");
  const auto first = Fetch<::GangTeam::Store>("GangTeam");
  ASSERT_EQ(first.items_size(), 1);
  EXPECT_EQ(first.items(0).name(), KeyHash("JUNK"));
  EXPECT_TRUE(first.items(0).closed());

  Write("GangTeam", "// only the spelling changed\n[{\"closed\": true, \"name\": \"JUNK\", \"id\": 1}]");
  const Answer unchanged = Ask("GangTeam", first.meta().digest());
  EXPECT_EQ(unchanged.status, Answer::Ok);
  EXPECT_EQ(unchanged.body, "");

  Write("GangTeam", R"([{"id": 2}])");
  const auto second = Fetch<::GangTeam::Store>("GangTeam", first.meta().digest());
  ASSERT_EQ(second.items_size(), 1);
  EXPECT_EQ(second.items(0).id(), 2);
}

TEST_F(ServedTables, ServesTextsByTheHashOfTheirKeysAndNoRowsWithoutAFile) {
  Write("TextGang_jp", R"({"JUNK": "ジャンク"})");
  const auto texts = Fetch<::ParamText::Store>("TextGang_jp");
  ASSERT_EQ(texts.items_size(), 1);
  EXPECT_EQ(texts.items(0).hashkey(), KeyHash("JUNK"));
  EXPECT_EQ(texts.items(0).text(), "ジャンク");

  const auto none = Fetch<::ParamText::Store>("TextGang_us");
  EXPECT_TRUE(none.has_meta());
  EXPECT_EQ(none.items_size(), 0);
}

TEST_F(ServedTables, RefusesPathsAndNamesTheMistakeInAFile) {
  for (const char* name : {"", "../GangTeam", "/etc/passwd"}) EXPECT_EQ(Ask(name).status, Answer::BadRequest) << name;
  EXPECT_EQ(server.Respond("\xFF").status, Answer::BadRequest);

  const std::pair<const char*, const char*> mistakes[] = {{R"([{}, {"nmae": 1}])", "row 2: nmae"},
                                                          {R"([{"id": 4294967296}])", "row 1: id"},
                                                          {R"([{"closed": "yes"}])", "row 1: closed"},
                                                          {"[{", "GangTeam.json"}};
  for (const auto& [text, place] : mistakes) {
    Write("GangTeam", text);
    EXPECT_THAT([&] { Ask("GangTeam"); }, testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr(place)));
  }
}

TEST(ServerTexts, AreSoundPatterns) {
  for (const char* name : {"TextServer_jp", "TextServer_us"}) {
    const auto table = ReadTableFile(Folders::Program() / "masterdata", name);
    ASSERT_TRUE(table);
    for (const auto& row : static_cast<const ::ParamText::Store&>(*table).items()) {
      if (row.text().find("{play1Num}") != std::string::npos) continue;  // the client fills that in
      if (row.text().starts_with("${BASE_URL}")) continue;               // and that
      EXPECT_NO_THROW(static_cast<void>(Format(row.text(), 1, 2))) << row.text();
    }
  }
}

}  // namespace
}  // namespace Qel::Serving
