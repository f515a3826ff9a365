/*
 * Stores groups as serialized protobuf records, keyed by the record's type name and an id, each
 * with a due time and a row per member. A due time of 0 means that nothing is planned. DueGroups
 * lists the groups whose time has come, TakeDue claims one of them, and NextDue tells which time
 * comes next.
 */
#include <cstring>

#include <google/protobuf/message.h>

#include "engine/crypto/Cipher.h"
#include "tools/homeserver/Store.h"

namespace Qel::Serving {

using google::protobuf::Message;

namespace {

// What is due later than that was saved before the clock went back, and is due now.
constexpr std::chrono::minutes LongestWait{1};

}  // namespace

// Draws ids from 1 to `largest` until one is free for this type, so `largest` must be positive and
// leave some free. With 9999, a random 10000 gives 10000 % 9999 + 1 = 2. Nothing is reserved until
// SaveGroup inserts the row.
int64_t Store::FreeGroupId(const Message& type, int64_t largest) {
  for (;;) {
    uint32_t random = 0;
    std::memcpy(&random, SecureRandomBytes(sizeof random).data(), sizeof random);
    const int64_t id = random % largest + 1;
    if (database.Run("SELECT 1 FROM groups WHERE type = ? AND id = ?", {type.GetTypeName(), id}).empty()) return id;
  }
}

std::vector<int64_t> Store::GroupIds(const Message& type) {
  return database.Numbers("SELECT id FROM groups WHERE type = ?", {type.GetTypeName()});
}

std::vector<int64_t> Store::Members() { return database.Numbers("SELECT DISTINCT account FROM members"); }

std::vector<int64_t> Store::DueGroups(const Message& type, Clock::Duration now) {
  // At 100 s, groups due at 90 s or 161 s are listed, while one due at 130 s still waits.
  return database.Numbers("SELECT id FROM groups WHERE type = ? AND due > 0 AND (due <= ? OR due > ?) ORDER BY due",
                          {type.GetTypeName(), now.count(), (now + LongestWait).count()});
}

// Looks across all types, and passes over times before `now`.
std::optional<Clock::Duration> Store::NextDue(Clock::Duration now) {
  const auto rows =
      database.Run("SELECT due FROM groups WHERE due > 0 AND due >= ? ORDER BY due LIMIT 1", {now.count()});
  return rows.empty() ? std::nullopt : std::optional(Clock::Duration(rows[0].Number(0)));
}

// Checks and clears the due time in one statement, which returns a row only if it changed one. A
// group that was taken or moved to a later time after DueGroups listed it gives false.
bool Store::TakeDue(const Message& type, int64_t id, Clock::Duration now) {
  return !database
              .Run(
                  "UPDATE groups SET due = 0 WHERE type = ? AND id = ? AND due > 0 AND (due <= ? OR due > ?) RETURNING "
                  "1",
                  {type.GetTypeName(), id, now.count(), (now + LongestWait).count()})
              .empty();
}

void Store::SetDue(const Message& type, int64_t id, Clock::Duration due) {
  database.Run("UPDATE groups SET due = ? WHERE type = ? AND id = ?", {due.count(), type.GetTypeName(), id});
}

// If there is no such group, `record` and `due` stay as they were.
bool Store::LoadGroup(int64_t id, Message& record, Clock::Duration& due) {
  const std::string type = record.GetTypeName();
  const auto rows = database.Run("SELECT bytes, due FROM groups WHERE type = ? AND id = ?", {type, id});
  if (rows.empty()) return false;
  if (!record.ParseFromString(rows[0].Bytes(0))) throw DatabaseError("a stored " + type + " is damaged");
  due = Clock::Duration(rows[0].Number(1));
  return true;
}

int64_t Store::GroupIdOf(int64_t userId, const Message& type) {
  const auto rows = database.Run("SELECT id FROM members WHERE type = ? AND account = ?", {type.GetTypeName(), userId});
  // 0 can stand for no group because FreeGroupId starts at 1.
  return rows.empty() ? 0 : rows[0].Number(0);
}

// Replaces the whole group, so members who left lose their rows. Saving it without members deletes
// it.
void Store::SaveGroup(int64_t id, const Message& record, Clock::Duration due, std::span<const int64_t> members) {
  const std::string type = record.GetTypeName();
  database.Run("DELETE FROM groups WHERE type = ? AND id = ?", {type, id});  // its members' rows too
  if (members.empty()) return;
  database.Run("INSERT INTO groups VALUES (?, ?, ?, ?)", {type, id, record.SerializeAsString(), due.count()});
  for (const int64_t userId : members) database.Run("INSERT INTO members VALUES (?, ?, ?)", {type, userId, id});
}

}  // namespace Qel::Serving
