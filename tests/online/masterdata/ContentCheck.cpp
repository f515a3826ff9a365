/*
 * Looks through a folder of JSON tables and texts for names that lead nowhere and returns one
 * message for each mistake found. All the work happens in the constructor of Check: it first reads
 * the tables and texts and collects the keys of each, then follows the references between them.
 * After that come the keys that the code names and the labels in the prefabs. A missing file is
 * reported and treated as empty where possible, so that one run shows as many mistakes as it can.
 */
#include "tests/online/masterdata/ContentCheck.h"

#include <map>
#include <regex>
#include <set>

#include <fmt/format.h>

#include "engine/base/EnumName.h"
#include "engine/base/Json.h"
#include "engine/storage/Files.h"
#include "online/masterdata/catalogs/IdBattle.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/TextType.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/KeyHash.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

// A field whose values name rows of another table, or texts of a type.
struct Reference {
  std::string_view table;
  std::vector<std::string_view> fields;
  std::string_view target;
  // The value is put in place of the braces and has to give the key in the form KeyOf builds. With
  // "{}/0", a bullet of rarity 3 asks for the row "3/0".
  std::string_view pattern = "{}";  // makes the target's key from the value
  // Needed for tables in which the meaning of a column depends on the row; the others are then
  // skipped.
  std::string_view onlyRow = {};
  bool optional = false;  // 0 names nothing
};

// They have no catalogue in the client.
constexpr std::string_view serversTables[] = {"CardPool", "GachaLineup", "LoginBonus",  "MissionData",
                                              "NewsData", "ProductData", "VaultContent"};

// A table that is not marked optional must name an existing key in every row, so leaving the field
// out is reported as a reference to "0".
const Reference references[] = {
    {"BattleChat", {"message"}, "TextChat"},
    {"BattleEmotion", {"name"}, "TextChat"},
    {"BattleRank", {"title"}, "TextAccount"},
    {"BattleRule", {"title"}, "TextBattle"},
    {"BattleRuleSet", {"ruleId"}, "BattleRule"},
    {"BulletData", {"name", "shortName", "description"}, "TextBullet"},
    {"BulletData", {"skillId"}, "BulletSkill"},
    {"BulletData", {"unlockRank"}, "BattleRank"},
    {"BulletData", {"rarity"}, "BulletLimitBreak", "{}/0"},
    {.table = "GachaLineup",
     .fields = {"ticketId", "leftTicketId", "bonusTicketId"},
     .target = "Ticket",
     .optional = true},
    {.table = "GachaLineup", .fields = {"pool"}, .target = "CardPool", .optional = true},
    {.table = "GachaLineup", .fields = {"title", "leftTitle"}, .target = "TextServer", .optional = true},
    {"GangData", {"name", "description"}, "TextGang"},
    {"GangData", {"skillId"}, "TextGang", "GANG_SKILL_{}_NAME"},
    {"GangData", {"actionId"}, "TextGang", "GANG_ACTION_{}_NAME"},
    {"GangData", {"teamId"}, "GangTeam"},
    {"GangData", {"battleBgmId1", "battleBgmId2", "homeBgmId1", "homeBgmId2"}, "Bgm"},
    {"GangPartsData", {"gangId"}, "GangData"},
    {"GangPartsData", {"name"}, "TextGang"},
    {"GangPartsSetData", {"mainPartId"}, "GangPartsData"},
    {.table = "GangPartsSetData",
     .fields = {"subPart0", "subPart1", "subPart2", "subPart3", "subPart4", "subPart5", "subPart6", "subPart7"},
     .target = "GangPartsData",
     .optional = true},
    {"GangTeam", {"name"}, "TextGang"},
    {"GreetingChat", {"message"}, "TextChat"},
    {"Hashtag", {"name"}, "TextSns"},
    {"LocalNotification", {"title", "body"}, "TextNotification"},
    {.table = "LockedService", .fields = {"battleRank"}, .target = "BattleRank", .optional = true},
    {"LockedService", {"unlockText"}, "TextAccount"},
    {.table = "LoginBonus", .fields = {"ticketId"}, .target = "Ticket", .optional = true},
    {.table = "MissionData", .fields = {"next"}, .target = "MissionData", .optional = true},
    {.table = "MissionData", .fields = {"ticketId"}, .target = "Ticket", .optional = true},
    {.table = "MissionData", .fields = {"icon"}, .target = "ProfileIcon", .optional = true},
    {"MissionData", {"title", "caption"}, "TextServer"},
    {"NewsData", {"title", "body"}, "TextServer"},
    {"ParamAll", {"param01", "param02", "param03", "param04"}, "BulletData", "{}", "DEFAULT_MAGAZINE"},
    {"ParamAll", {"param01", "param02", "param03", "param04"}, "BulletData", "{}", "TUTORIAL_BATTLE_BULLET"},
    {"ParamAll", {"param02"}, "BattleRank", "{}", "REVIEW_LEADING_GOOGLE"},
    {"ParamAll", {"param02"}, "ProductData", "{}", "VIP_ACCOUNT_01"},
    {"ParamClient", {"param01"}, "StageData", "{}", "TRIAL_BATTLE"},
    {.table = "ProductData", .fields = {"benefitTicketId"}, .target = "Ticket", .optional = true},
    {"ProductData", {"name", "description"}, "TextServer"},
    {.table = "ProfileBackground", .fields = {"type"}, .target = "BattleRank", .optional = true},
    {.table = "ProfileFrame", .fields = {"type"}, .target = "BattleRank", .optional = true},
    {.table = "ProfilePose", .fields = {"type"}, .target = "BattleRank", .optional = true},
    {.table = "ProfileStamp", .fields = {"type"}, .target = "BattleRank", .optional = true},
    {"StageData", {"name", "caption"}, "TextStage"},
    {"StaticLink", {"url"}, "TextStaticLink"},
    {"SystemChat", {"message"}, "TextChat"},
    {"Ticket", {"name", "memo"}, "TextTicket"},
    {"Tips", {"message"}, "TextTips"},
    {"VaultContent", {"id"}, "VaultData"},
    {"VaultContent", {"pool"}, "CardPool"},
    {"VaultData", {"name"}, "TextVault"},
};

// Keys that have to exist though no row refers to them.
struct Wanted {
  std::string_view target;
  std::vector<std::string_view> keys;
};

// The last entries are made by the two macros below: each list in TextKeys.inc becomes one more
// element, with the type and the keys turned into strings. Both must therefore be defined before
// the include, which stands inside the initialiser.
const Wanted namedByCode[] = {
    {"BattleRank", {"101", "201", "301", "401", "501", "505"}},
    {"Bgm", {"100101", "200101"}},
    {"GachaLineup", {"1", "101"}},
    {"GangData", {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12", "501"}},
    {"GangLicense", {"ordinary", "vip"}},
    {"LocalNotification", {"2", "3"}},
    {"LockedService", {"1"}},
    {"ParamAll",
     {"ACCOUNT_LEVEL_01", "ACCOUNT_PROFILE_01", "BATTLE_REWARD_01", "CUSTOM_ROOM", "DEFAULT_MAGAZINE", "FRIEND_01",
      "GACHA_01", "HOME_TEAM", "LOCATION_ACCURACY", "MATCHING_01", "MISSION_01", "PURCHASE_LIMIT_BY_AGE",
      "REVIEW_LEADING_GOOGLE", "TIMELINE_01", "TUTORIAL_BATTLE_BULLET", "VAULT_01", "VAULT_DATA_OPEN_COST",
      "VIP_ACCOUNT_01"}},
    {"ParamClient", {"ASSETBUNDLE", "BATTLE_SERVER_TIMEOUT", "MAP_APP_ANDROID", "TRIAL_BATTLE"}},
    {"StageData", {"40401"}},
    {"VaultContent", {"1", "2", "3", "4", "5"}},
#define QEL_KEY(name) #name
#define QEL_KEYS_OF(Type, ...) {#Type, {__VA_ARGS__}},
#include "online/masterdata/texts/TextKeys.inc"
};

// The fields that tell the rows of a table apart, where that is not "id".
const std::map<std::string_view, std::vector<std::string_view>> keyFields = {
    {"AccountExp", {"level"}}, {"BattleEmotion", {"type"}},
    {"BulletExp", {"level"}},  {"BulletLimitBreak", {"rarity", "level"}},
    {"GangLicense", {"name"}}, {"GangPartsSetData", {"mainPartId"}},
    {"NgWord", {"ngWord"}},    {"ParamAll", {"name"}},
    {"ParamClient", {"name"}},
};

// A field left out of the JSON counts as "0", the same as one that is written as zero. Text is
// returned without its quotation marks, so a number and the same number in quotes give the same
// key.
std::string ValueOf(const Json& row, std::string_view field) {
  const Json* value = row.Find(field);
  if (!value) return "0";
  return value->IsText() ? value->AsText() : value->ToText();
}

// Tables not listed in keyFields go by "id". Several fields are joined with a slash, so rarity 3
// and level 0 make "3/0"; the patterns in references depend on this form.
std::string KeyOf(std::string_view table, const Json& row) {
  if (!keyFields.contains(table)) return ValueOf(row, "id");
  std::string key;
  for (const std::string_view field : keyFields.at(table)) key += (key.empty() ? "" : "/") + ValueOf(row, field);
  return key;
}

// What a pattern asks for: "0" of "{0:#,0}", "param11" of "{param11:0%}".
std::set<std::string> PlaceholdersOf(const std::string& text) {
  // Takes the word right after the opening brace and leaves the format aside. As the result is a
  // set, a translation may change the order of its placeholders, repeat them or format them
  // differently.
  static const std::regex placeholder(R"(\{(\w+))");
  return {std::sregex_token_iterator(text.begin(), text.end(), placeholder, 1), std::sregex_token_iterator()};
}

class Check {
 public:
  // Everything has to be read before anything is followed, because a reference may point at a
  // table or text that comes later in the lists.
  explicit Check(const std::filesystem::path& folder) : folder(folder) {
#define QEL_READ_TABLE(Table) ReadTable(#Table);
    QEL_EACH_TABLE(QEL_READ_TABLE)
    for (const std::string_view table : serversTables) ReadTable(table);
    // Read apart from the loop over the text types below. A name that stood in both would have its
    // mistakes reported twice.
    ReadTexts("TextServer");
    for (int type = 0; type < TextTypeCount; ++type) ReadTexts(NameOf(static_cast<TextType>(type)));
    for (const Reference& reference : references) Follow(reference);
    FollowTheCode();
    FollowTheTemplates();
  }

  std::vector<std::string> mistakes;

 private:
  // The caller passes an empty array or object as the substitute, so that the loops over the
  // result work on the kind they expect and simply find nothing.
  Json Read(std::string_view name, Json ifMissing) {
    if (const auto file = ReadFile(folder / fmt::format("{}.json", name))) return Json::Parse(AsText(*file));
    mistakes.push_back(fmt::format("{}.json is missing", name));
    return ifMissing;
  }
  void ReadTable(std::string_view table) {
    tables[table] = Read(table, Json::Array());
    for (const Json& row : tables[table].AsArray()) {
      const std::string key = KeyOf(table, row);
      // insert tells whether the key was new. A second row with the same key would be hidden,
      // since a lookup finds only the first.
      if (!keys[table].insert(key).second) mistakes.push_back(fmt::format("{} has {} twice", table, key));
    }
  }
  void ReadTexts(std::string_view type) {
    const Json texts = Read(fmt::format("{}_jp", type), Json::Members());
    // Rows refer to a text by the hash of its key, so two different keys with one hash could not
    // be told apart, although the file itself would be in order.
    std::set<int32_t> hashes;
    for (const auto& [key, text] : texts.AsObject()) {
      keys[type].insert(key);
      if (!hashes.insert(KeyHash(key)).second)
        mistakes.push_back(fmt::format("{} has the hash of {} twice", type, key));
    }
    // If the English file is missing, the Japanese texts take its place. That leaves the one
    // message about the file and spares a further one for every key in it.
    const Json english = Read(fmt::format("{}_us", type), texts);
    CompareLanguages(type, texts, english);
    NeedPages(texts);
    NeedPages(english);
  }
  // An address with a placeholder names a page only at run time.
  void NeedPages(const Json& texts) {
    // The whole text has to match: "${BASE_URL}help?x=1" asks for the page "help", with the query
    // cut off. A brace in the path does not match, so such an address is passed over.
    static const std::regex address(R"(\$\{BASE_URL\}([\w/]+)(\?.*)?)");
    for (const auto& [key, text] : texts.AsObject()) {
      std::smatch match;
      if (!std::regex_match(text.AsText(), match, address)) continue;
      if (!std::filesystem::is_regular_file(ContentFolder() / "served/web" / match.str(1)))
        mistakes.push_back(fmt::format("served/web lacks {}, which {} names", match.str(1), key));
    }
  }
  // The placeholders are compared in the first loop only, which already covers every key that both
  // languages have. The second loop just looks for English keys without a Japanese twin.
  void CompareLanguages(std::string_view type, const Json& japanese, const Json& english) {
    for (const auto& [key, text] : japanese.AsObject()) {
      const Json* twin = english.Find(key);
      if (!twin) {
        mistakes.push_back(fmt::format(R"(add "{}" to {}_us.json: the English for {})", key, type, text.ToText()));
      } else if (PlaceholdersOf(twin->AsText()) != PlaceholdersOf(text.AsText())) {
        mistakes.push_back(
            fmt::format(R"("{0}" has other placeholders in {1}_us.json than in {1}_jp.json)", key, type));
      }
    }
    for (const auto& [key, text] : english.AsObject()) {
      if (japanese.Find(key)) continue;
      mistakes.push_back(fmt::format(R"(add "{}" to {}_jp.json: the Japanese for {})", key, type, text.ToText()));
    }
  }

  void Need(std::string_view target, std::string_view key, std::string_view who = "the code") {
    // For an unknown target the brackets create an empty set, so the key is reported as lacking
    // and a misspelt table name in the lists above does not pass unnoticed.
    if (!keys[target].contains(key)) mistakes.push_back(fmt::format("{} lacks {}, which {} names", target, key, who));
  }
  void Follow(const Reference& reference) {
    for (const Json& row : tables[reference.table].AsArray()) {
      const std::string key = KeyOf(reference.table, row);
      // If the row itself is missing, nothing is followed and nothing reported here. That is why
      // each row named by onlyRow is also demanded in namedByCode.
      if (!reference.onlyRow.empty() && key != reference.onlyRow) continue;
      for (const std::string_view field : reference.fields) {
        const std::string value = ValueOf(row, field);
        // Covers a field that is written as zero and one that is left out, as ValueOf gives "0"
        // for both.
        if (reference.optional && value == "0") continue;
        // The pattern comes from a table and not from a literal, so fmt cannot check it while
        // compiling and has to be told so.
        Need(reference.target, fmt::format(fmt::runtime(reference.pattern), value),
             fmt::format("{} of {} {}", field, reference.table, key));
      }
    }
  }
  template <class Enum>
  void NeedEach(std::string_view table) {
    for (int id = 0; id < EnumLimit<Enum>; ++id) {
      // Numbers without a name are gaps in the enum and need no row.
      if (!NameOf(static_cast<Enum>(id)).empty()) Need(table, std::to_string(id));
    }
  }
  void FollowTheCode() {
    for (const Wanted& wanted : namedByCode) {
      for (const std::string_view key : wanted.keys) Need(wanted.target, key);
    }
    NeedEach<IdBattle>("BattleRule");
    NeedEach<IdStaticLink>("StaticLink");
    // The list of results comes from the protocol's own description, so a result added there asks
    // for its text without any change here.
    const auto& results = *::enm::Result_descriptor();
    for (int index = 0; index < results.value_count(); ++index) Need("TextNetworkError", results.value(index)->name());
  }

  // A label that names no type inherits it from one of the settings' rows, which all read TextUICommon.
  void FollowTheTemplates() {
    // The type is only recognised when it stands directly before the key. Otherwise the group
    // stays unmatched and the label is looked up in TextUICommon.
    const std::regex label(R"re((?:"textType":\s*"(\w+)",\s*)?"hashKey":\s*"(\w+)")re");
    // Goes through the whole content folder, not just the folder with the tables that was passed
    // in.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(ContentFolder())) {
      if (entry.path().extension() != ".prefab") continue;
      // Copied into a string that lives through the loop below, because the matches only point
      // into it.
      const std::string source(AsText(*ReadFile(entry.path())));
      // A plain search is much cheaper than the expression, and a prefab without labels can be
      // skipped by it.
      if (source.find("hashKey") == std::string::npos) continue;
      for (std::sregex_iterator match(source.begin(), source.end(), label), end; match != end; ++match) {
        const std::string type = (*match)[1].matched ? match->str(1) : "TextUICommon";
        // find is used in place of the brackets: the map's keys are views, and an entry inserted
        // here would go on pointing at type after that string is gone.
        const auto known = keys.find(type);
        if (known != keys.end() && known->second.contains(match->str(2))) continue;
        mistakes.push_back(fmt::format(R"(add "{0}" to {1}_jp.json and {1}_us.json: {2} names it)", match->str(2), type,
                                       entry.path().filename().string()));
      }
    }
  }

  const std::filesystem::path folder;
  // The keys are views in both maps, so the names handed to ReadTable and ReadTexts have to
  // outlive this object; string literals do.
  std::map<std::string_view, Json> tables;
  // std::less<> allows a search with a string_view, without building a string for each lookup.
  std::map<std::string_view, std::set<std::string, std::less<>>> keys;
};

}  // namespace

// The checks are finished when the constructor returns, so the list can be taken straight from the
// temporary object. An empty list means that no mistake was found.
std::vector<std::string> FindContentMistakes(const std::filesystem::path& folder) { return Check(folder).mistakes; }

}  // namespace Qel
