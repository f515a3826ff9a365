#include "tools/homeserver/Store.h"

#include <chrono>
#include <utility>

#include <google/protobuf/message.h>

#include "engine/crypto/Cipher.h"
#include "engine/crypto/Digest.h"
#include "engine/crypto/Encoding.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"

namespace Qel::Serving {
namespace {

constexpr size_t SecretBytes = 16;
constexpr std::chrono::seconds IdleSessionLife = std::chrono::days(7);

constexpr int64_t Version = 4;  // of the tables, stored in the file

constexpr const char* FirstTables[] = {
    "CREATE TABLE IF NOT EXISTS accounts (id INTEGER PRIMARY KEY AUTOINCREMENT)",
    R"(CREATE TABLE IF NOT EXISTS keys (
         kind INTEGER, hash BLOB, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
         PRIMARY KEY (kind, hash)))",
    R"(CREATE TABLE IF NOT EXISTS records (
         account INTEGER REFERENCES accounts ON DELETE CASCADE, type BLOB, bytes BLOB NOT NULL,
         PRIMARY KEY (account, type)))",
    R"(CREATE TABLE IF NOT EXISTS sessions (
         hash BLOB PRIMARY KEY, account INTEGER, last_request INTEGER, sign_in_state BLOB, third_party_user BLOB,
         used INTEGER))",
    "CREATE TABLE IF NOT EXISTS bug_reports (account INTEGER, date INTEGER, text BLOB)",
};

// Version 1: what several players share, and what an account owns many of.
constexpr const char* SharedTables[] = {
    "ALTER TABLE sessions ADD COLUMN request BLOB NOT NULL DEFAULT x''",
    "ALTER TABLE sessions ADD COLUMN answer BLOB NOT NULL DEFAULT x''",
    "CREATE TABLE groups (type BLOB, id INTEGER, bytes BLOB NOT NULL, due INTEGER NOT NULL, PRIMARY KEY (type, id))",
    "CREATE INDEX due_groups ON groups (due) WHERE due > 0",
    R"(CREATE TABLE members (
         type BLOB, account INTEGER REFERENCES accounts ON DELETE CASCADE, id INTEGER NOT NULL,
         PRIMARY KEY (type, account), FOREIGN KEY (type, id) REFERENCES groups ON DELETE CASCADE))",
    "CREATE INDEX members_of_group ON members (type, id)",
    R"(CREATE TABLE grants (
         account INTEGER REFERENCES accounts ON DELETE CASCADE, cause BLOB, PRIMARY KEY (account, cause)))",
    R"(CREATE TABLE follows (
         follower INTEGER REFERENCES accounts ON DELETE CASCADE,
         followed INTEGER REFERENCES accounts ON DELETE CASCADE,
         favourite INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (follower, followed)))",
    "CREATE INDEX followers ON follows (followed)",
    R"(CREATE TABLE posts (
         id INTEGER PRIMARY KEY AUTOINCREMENT, author INTEGER REFERENCES accounts ON DELETE CASCADE, date INTEGER,
         bytes BLOB NOT NULL))",
    "CREATE INDEX posts_of_author ON posts (author)",
    R"(CREATE TABLE post_tags (
         tag INTEGER, post INTEGER REFERENCES posts ON DELETE CASCADE, PRIMARY KEY (tag, post)))",
    // `ends` is when it expires, `received` when it was taken out, or 0.
    R"(CREATE TABLE presents (
         id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
         ends INTEGER NOT NULL, received INTEGER NOT NULL DEFAULT 0, bytes BLOB NOT NULL))",
    "CREATE INDEX presents_of_account ON presents (account)",
};

// Version 3: the sales of the store that this server simulates, and the tickets that the game needs for them. A ticket
// is marked when its purchase has been delivered.
constexpr const char* ShopTables[] = {
    R"(CREATE TABLE sales (
         id INTEGER PRIMARY KEY AUTOINCREMENT, transaction_id BLOB UNIQUE, customer BLOB NOT NULL, product BLOB NOT NULL,
         ticket BLOB UNIQUE, receipt BLOB NOT NULL, confirmed INTEGER NOT NULL DEFAULT 0))",
    "CREATE INDEX sales_of_customer ON sales (customer)",
    R"(CREATE TABLE purchase_tickets (
         ticket BLOB PRIMARY KEY, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
         product INTEGER NOT NULL, delivered INTEGER NOT NULL DEFAULT 0))",
    "CREATE INDEX purchase_tickets_of_account ON purchase_tickets (account)",
};

int64_t Stored(KeyKind kind) { return static_cast<int64_t>(kind); }

}  // namespace

std::string NewSecret() { return ToHex(SecureRandomBytes(SecretBytes)); }

std::string HashOf(std::string_view secret) { return Sha256Hex(AsBytes(secret)); }

Store::Store(const std::filesystem::path& file, const Clock& clock) : database(file), clock(clock) {
  Migrate();
  database.Run("DELETE FROM sessions WHERE used < ?", {clock.UnixTime() - IdleSessionLife.count()});
}

void Store::Migrate() {
  const int64_t version = database.Run("PRAGMA user_version").at(0).Number(0);
  if (version > Version) {
    throw DatabaseError(
        "the accounts' database was written by a newer version of this program. Update it, or move "
        "the file away to start without accounts");
  }
  if (version == Version) return;
  if (version < 1) AddSharedTables();
  if (version < 2) ForgetBattleMenuLesson();
  database.Transact([&] {
    if (version < 3) {
      for (const char* table : ShopTables) database.Run(table);
    }
    database.Run("ALTER TABLE sessions ADD COLUMN changed_balance INTEGER NOT NULL DEFAULT 0");
    database.Run("PRAGMA user_version = 4");
  });
}

void Store::AddSharedTables() {
  database.Transact([&] {
    for (const char* table : FirstTables) database.Run(table);
    for (const char* table : SharedTables) database.Run(table);
    for (const int64_t userId : Accounts()) {
      const auto follows = Load<::Home::GetFollowId::Res>(userId);
      for (const int64_t followed : follows.userid())
        database.Run("INSERT OR IGNORE INTO follows (follower, followed) SELECT ?, id FROM accounts WHERE id = ?",
                     {userId, followed});
    }
    database.Run("DELETE FROM records WHERE type = CAST('Home.GetFollowId.Res' AS BLOB)");
    database.Run("PRAGMA user_version = 1");
  });
}

// Version 2: an early door to the lobby saved this lesson without teaching it.
void Store::ForgetBattleMenuLesson() {
  database.Transact([&] {
    for (const int64_t userId : Accounts()) {
      auto cleared = Load<::Home::GetTutorial::Res>(userId);
      auto& ids = *cleared.mutable_tutorialid();
      const auto rest = std::ranges::remove(ids, int(::enm::TUTORIAL_ID_HOME_BATTLEMENU));
      if (rest.empty()) continue;
      ids.erase(rest.begin(), rest.end());
      Save(userId, cleared);
    }
    database.Run("PRAGMA user_version = 2");
  });
}

void Store::Transact(const std::function<void()>& work) {
  database.Transact(work);
  if (std::exchange(hasNewKey, false)) database.FlushToDisk();
}

int64_t Store::AddAccount() { return database.Run("INSERT INTO accounts DEFAULT VALUES RETURNING id").at(0).Number(0); }

std::vector<int64_t> Store::Accounts() { return database.Numbers("SELECT id FROM accounts"); }

void Store::RemoveAccount(int64_t userId) { database.Run("DELETE FROM accounts WHERE id = ?", {userId}); }

void Store::AddKey(KeyKind kind, std::string_view secret, int64_t userId) {
  database.Run("REPLACE INTO keys VALUES (?, ?, ?)", {Stored(kind), HashOf(secret), userId});
  hasNewKey = true;
}

std::optional<int64_t> Store::FindAccount(KeyKind kind, std::string_view secret) {
  const auto rows =
      database.Run("SELECT account FROM keys WHERE kind = ? AND hash = ?", {Stored(kind), HashOf(secret)});
  return rows.empty() ? std::nullopt : std::optional(rows[0].Number(0));
}

void Store::RemoveKeys(KeyKind kind, int64_t userId) {
  database.Run("DELETE FROM keys WHERE kind = ? AND account = ?", {Stored(kind), userId});
}

void Store::Load(int64_t userId, google::protobuf::Message& record) {
  const std::string type = record.GetTypeName();
  const auto rows = database.Run("SELECT bytes FROM records WHERE account = ? AND type = ?", {userId, type});
  if (!rows.empty() && !record.ParseFromString(rows[0].Bytes(0)))
    throw DatabaseError("a stored " + type + " is damaged");
}

void Store::Save(int64_t userId, const google::protobuf::Message& record) {
  database.Run("REPLACE INTO records VALUES (?, ?, ?)", {userId, record.GetTypeName(), record.SerializeAsString()});
}

std::optional<Session> Store::FindSession(std::string_view token) {
  const std::string key = HashOf(token);
  const auto rows = database.Run(
      "SELECT account, last_request, sign_in_state, third_party_user, request, answer, changed_balance FROM sessions "
      "WHERE hash = ?",
      {key});
  if (rows.empty()) return std::nullopt;
  const Database::Row& row = rows[0];
  return Session{key,          row.Number(0), row.Number(1), row.Bytes(2),
                 row.Bytes(3), row.Bytes(4),  row.Bytes(5),  row.Number(6) != 0};
}

void Store::Save(const Session& session) {
  database.Run("REPLACE INTO sessions VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)",
               {session.key, session.userId, session.lastRequestId, session.signInState, session.thirdPartyUserId,
                clock.UnixTime(), session.lastRequest, session.lastAnswer, int64_t{session.changedBalance}});
}

void Store::EndOtherSessions(int64_t userId, const Session& survivor) {
  database.Run("DELETE FROM sessions WHERE account = ? AND hash != ?", {userId, survivor.key});
}

void Store::EndAllSessions() { database.Run("DELETE FROM sessions"); }

void Store::AddBugReport(int64_t userId, std::string_view text) {
  database.Run("INSERT INTO bug_reports VALUES (?, ?, ?)", {userId, clock.UnixTime(), text});
}

std::vector<std::string> Store::BugReports() {
  std::vector<std::string> texts;
  for (const auto& row : database.Run("SELECT text FROM bug_reports ORDER BY rowid")) texts.push_back(row.Bytes(0));
  return texts;
}

}  // namespace Qel::Serving
