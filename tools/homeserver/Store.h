#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "proto/Forward.h"
#include "tools/homeserver/Database.h"

namespace Qel::Serving {

// What the server knows of one run of a client, from `ServerSource` on.
struct Session {
  std::string key;  // the hash of the cookie
  int64_t userId = 0;
  int64_t lastRequestId = 0;     // of the last success
  std::string signInState;       // the hash of the state of the sign-in that is under way
  std::string thirdPartyUserId;  // whom the last sign-in proved
};

// The kinds of key that identify an account. The numbers are stored. Transferred is a user code that has not logged in
// yet.
enum class KeyKind : int64_t { UserCode = 1, TransferCode = 2, ThirdParty = 3, Recovery = 4, Transferred = 5 };

// The server's persistent data: accounts, what they own, and sessions. The Service owns it. Secrets are stored only as
// hashes. They are long random texts, so a fast hash without salt is enough.
class Store {
 public:
  explicit Store(const std::filesystem::path& file);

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

  std::optional<Session> FindSession(std::string_view token);
  void Save(const Session& session);
  void EndOtherSessions(int64_t userId, const Session& survivor);
  void EndAllSessions();

  void AddBugReport(int64_t userId, std::string_view text);
  std::vector<std::string> BugReports();

 private:
  Database database;
  bool hasNewKey = false;
};

// 32 hexadecimal digits from the system's generator.
std::string NewSecret();
std::string HashOf(std::string_view secret);
int64_t UnixTime();

}  // namespace Qel::Serving
