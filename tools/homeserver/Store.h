#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "proto/Forward.h"
#include "tools/homeserver/Clock.h"
#include "tools/homeserver/Database.h"

namespace Qel::Serving {

// What the server knows of one run of a client, from `ServerSource` on.
struct Session {
  std::string key;  // the hash of the cookie
  int64_t userId = 0;
  int64_t lastRequestId = 0;     // of the last success
  std::string signInState;       // the hash of the state of the sign-in that is under way
  std::string thirdPartyUserId;  // whom the last sign-in proved
  std::string lastRequest;       // its hash, unless its answer holds a secret
  std::string lastAnswer;
  bool changedBalance = false;  // in the last successful call
};

// A record that several accounts share, such as a team. An account is a member of at most one group with each type of
// record.
template <class Record>
struct Group {
  int64_t id = 0;
  Record record;
  Clock::Duration due{};  // when the timetable runs the step of this type; 0 for never
};

// The kinds of key that identify an account. The numbers are stored. Transferred is a user code that has not logged in
// yet.
enum class KeyKind : int64_t {
  UserCode = 1,
  TransferCode = 2,
  ThirdParty = 3,
  Recovery = 4,
  Transferred = 5,
  FriendCode = 6
};

// The server's persistent data: accounts, what they own, and sessions. The Service owns it. Secrets are stored only as
// hashes. They are long random texts, so a fast hash without salt is enough.
class Store {
 public:
  // Throws for a file that a newer version has written.
  Store(const std::filesystem::path& file, const Clock& clock);

  // If `work` adds a key, that is on the disk before this returns: the client is about to rely on it for good.
  void Transact(const std::function<void()>& work);

  int64_t AddAccount();
  std::vector<int64_t> Accounts();
  void RemoveAccount(int64_t userId);
  // A key leads to one account: adding it again takes it from the other.
  void AddKey(KeyKind kind, std::string_view secret, int64_t userId);
  std::optional<int64_t> FindAccount(KeyKind kind, std::string_view secret);
  void RemoveKeys(KeyKind kind, int64_t userId);

  // An account owns at most one record of each type. Without one, `record` is left as it is.
  void Load(int64_t userId, google::protobuf::Message& record);
  void Save(int64_t userId, const google::protobuf::Message& record);
  template <class Record>
  Record Load(int64_t userId) {
    Record record;
    Load(userId, record);
    return record;
  }

  template <class Record>
  std::optional<Group<Record>> FindGroup(int64_t id) {
    Group<Record> group{.id = id};
    return LoadGroup(id, group.record, group.due) ? std::optional(std::move(group)) : std::nullopt;
  }
  template <class Record>
  std::optional<Group<Record>> GroupOf(int64_t userId) {
    return FindGroup<Record>(GroupIdOf(userId, Record::default_instance()));
  }
  // Without members the group is removed. A member may not be in another group of this type.
  template <class Record>
  void Save(const Group<Record>& group, std::span<const int64_t> members) {
    SaveGroup(group.id, group.record, group.due, members);
  }
  // A random id from 1 to `largest` that no group with this type of record has.
  int64_t FreeGroupId(const google::protobuf::Message& type, int64_t largest);

  std::vector<int64_t> GroupIds(const google::protobuf::Message& type);
  // All accounts that are members of a group.
  std::vector<int64_t> Members();
  // The groups of a type that are due, the earliest first.
  std::vector<int64_t> DueGroups(const google::protobuf::Message& type, Clock::Duration now);
  // When the next group of any type becomes due.
  std::optional<Clock::Duration> NextDue(Clock::Duration now);
  // Returns false if it isn't due. Afterwards it is not due any more.
  bool TakeDue(const google::protobuf::Message& type, int64_t id, Clock::Duration now);
  void SetDue(const google::protobuf::Message& type, int64_t id, Clock::Duration due);

  std::optional<Session> FindSession(std::string_view token);
  void Save(const Session& session);
  void EndOtherSessions(int64_t userId, const Session& survivor);
  void EndAllSessions();

  void AddBugReport(int64_t userId, std::string_view text);
  std::vector<std::string> BugReports();

  // For the tables that belong to one domain, such as its posts.
  Database& Tables() { return database; }

 private:
  void Migrate();
  void AddSharedTables();
  void ForgetBattleMenuLesson();
  bool LoadGroup(int64_t id, google::protobuf::Message& record, Clock::Duration& due);
  int64_t GroupIdOf(int64_t userId, const google::protobuf::Message& type);
  void SaveGroup(int64_t id, const google::protobuf::Message& record, Clock::Duration due,
                 std::span<const int64_t> members);

  Database database;
  const Clock& clock;
  bool hasNewKey = false;
};

// 32 hexadecimal digits from the system's generator.
std::string NewSecret();
std::string HashOf(std::string_view secret);

}  // namespace Qel::Serving
