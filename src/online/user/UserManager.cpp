/*
 * Holds the account's codes and the logged-in user's record, and sets up the home's managers. The
 * first Setup of a run reads the stored codes, then sets up the managers in turn, and only then
 * raises ready; after ForgetUser, Setup skips these steps and just drops the user. CreatedUser
 * stores the code of a new account, LogIn takes the server's record and publishes it, and
 * DropAccount sets the stored codes aside. User() throws until LogIn has run, and so do the
 * getters built on it.
 */
#include "online/user/UserManager.h"

#include "engine/base/Log.h"
#include "engine/net/Reachability.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/user/AccountRecords.h"
#include "online/user/IHomeSystem.h"
#include "proto/home.pb.h"
#include "shell/GameManager.h"
#include "shell/storage/HomeStorage.h"

namespace Qel {
namespace {

const Registered<UserManager> registered;

// Keeps the order of the deck, so the lists of ids, levels and limit breaks match by position.
std::vector<int32_t> OfEachMainBullet(const ::common::User& user, int32_t (*number)(const ::common::BattleBullet&)) {
  std::vector<int32_t> numbers;
  for (const ::common::BattleBullet& bullet : user.mainbullet()) numbers.push_back(number(bullet));
  return numbers;
}

}  // namespace

void UserManager::OnCreate() {
  HomeRequest::I()->ForgetUser.Add(this, [this] {
    ready = false;
    // Makes the next Setup take the short way, since the codes are already read and the managers
    // set up.
    doReset = true;
  });
}

void UserManager::OnDestroy() {
  if (!ready) return;
  if (const Ref<HomeWebSocket> channel = HomeWebSocket::IfCreated()) channel->Destroy().Ignore();
}

void UserManager::Setup() {
  // Here ready is raised without reading an account or preparing any requests.
  if (unavailable || GameManager::IsServer()) {
    ready = true;
    return;
  }
  HomeRequest::I()->Init();
  ServerDateTime::I()->Setup();
  if (doReset) {
    userId = 0;
    // User() throws again from here until the next LogIn.
    user = nullptr;
    ready = true;
  } else {
    // Not awaited: Setup returns while ready is still false, so callers must wait for ready.
    SetupFirstTime().EndWith(this).Ignore();
  }
}

Task<> UserManager::SetupFirstTime() {
  const AuthData auth = co_await HomeStorage::LoadObject<AuthData>();
  const InquiryCodeData inquiry = co_await HomeStorage::LoadObject<InquiryCodeData>();
  userCode = auth.userCode;
  inquiryCode = inquiry.inquiryCode;
  userRegistered = !userCode.empty();
  std::error_code noSuchFile;
  // Tells a new player from a damaged file: no code and no file means new, no code but a file
  // means damaged. With the error code passed in, exists reports a failure as false instead of
  // throwing.
  userFileDamaged = !userRegistered && std::filesystem::exists(HomeStorage::PathOf(AuthData::Key), noSuchFile);

  // Comes after the codes and flags are set, so a manager can already read them in its Setup.
  co_await SetupHomeSystems();
  ready = true;
}

Task<> UserManager::SetupHomeSystems() {
  std::vector<Ref<IHomeSystem>> systems = object->GetAllInChildren<IHomeSystem>();
  // Managers that are already ready are not set up again.
  std::erase_if(systems, [](const Ref<IHomeSystem>& system) { return system->IsReady(); });
  for (const Ref<IHomeSystem>& system : systems) {
    // Checked at each turn, because a manager may go away while an earlier one is awaited.
    if (!system) continue;
    const IHomeSystem& manager = *system;
    // Taken before the await, while the manager surely exists. On a reference, typeid gives the
    // derived class and not IHomeSystem.
    const std::string name = TypeName(typeid(manager));
    try {
      co_await system->Setup();
    } catch (const std::exception&) {
      // One failure doesn't stop the rest, so ready doesn't promise that each manager is ready.
      Log::Failure("the set-up of " + name);
    }
  }
}

Task<> UserManager::CreatedUser(std::string newUserCode, int64_t newUserId) {
  if (newUserCode.empty()) throw std::invalid_argument("the server has sent no user code");
  if (startedByDebugBoot) Preferences::I()->SetText(DebugUserCodeKey, newUserCode);
  // The code is stored before the fields change, so if saving throws, the manager doesn't claim a
  // registered user.
  co_await HomeStorage::SaveObject(AuthData{newUserCode});
  userCode = std::move(newUserCode);
  userId = newUserId;
  userRegistered = true;
  userFileDamaged = false;
}

void UserManager::SetInquiryCode(const std::string& code) {
  // LogIn calls this each time, so an unchanged code must not set the file aside or write it
  // again.
  if (code.empty() || code == inquiryCode) return;
  // If the earlier account's user code was damaged, support needs its inquiry code to find it.
  if (!inquiryCode.empty()) {
    SetAsideFile(HomeStorage::PathOf(InquiryCodeData::Key), "replaced", "another account is used now");
  }
  // Must follow the step above, since the new code is stored under the same key as the old one.
  HomeStorage::SaveObject(InquiryCodeData{code}).Ignore();
  inquiryCode = code;
}

void UserManager::DropAccount() {
  userRegistered = false;
  inquiryCode.clear();  // or the next account's code would not be stored if it were the same
  SetAsideFile(HomeStorage::PathOf(AuthData::Key), "refused", "this server knows no such account");
  // The user code may only have been damaged, and support needs the inquiry code to find the account.
  SetAsideFile(HomeStorage::PathOf(InquiryCodeData::Key), "refused", "its account was refused");
}

::common::User& UserManager::User() const {
  if (!user) throw std::logic_error("nobody is logged in");
  // The reference belongs to the current record; LogIn puts a new object in its place, so fetch it
  // again after a login.
  return *user;
}

void UserManager::LogIn(const ::common::User& record) {
  userId = QEL_NEED(record, profile).userid();
  user = std::make_shared<::common::User>(record);
  isRecoveringAccount = false;
  SetInquiryCode(record.inquirycode());
  // Comes last, so listeners find the new id, record and inquiry code together.
  PublishUser();
}

bool UserManager::IsVipUser() const {
  // Judged by the server's clock at each call, so a licence runs out without a new record. Without
  // a user the answer is false, not an exception.
  return user && user->has_vip() &&
         ServerDateTime::I()->Between(user->vip().startdate(), user->vip().enddate(), /*equal=*/true);
}

const ::common::Character& UserManager::GetMainCharacter() const { return QEL_NEED(User(), maincaractor); }

// Changes only the local record and doesn't publish it.
void UserManager::SetMainCharacter(const ::common::Character& character) { *User().mutable_maincaractor() = character; }

std::vector<int32_t> UserManager::GetMainBulletIdList() const {
  return OfEachMainBullet(User(), [](const auto& bullet) { return bullet.bulletid(); });
}

std::vector<int32_t> UserManager::GetMainBulletLevelList() const {
  return OfEachMainBullet(User(), [](const auto& bullet) { return ProtocolEx::GetBulletLevel(bullet).level; });
}

std::vector<int32_t> UserManager::GetMainBulletLimitBreakCountList() const {
  return OfEachMainBullet(User(),
                          [](const auto& bullet) { return ProtocolEx::GetBulletLevel(bullet).limitBreakCount; });
}

void UserManager::SendHealthCheck() {
  const Ref<HomeRequest> request = HomeRequest::I();
  // Skipped while offline, or while other requests are pending.
  if (Reachability() == NetworkReachability::NotReachable || !request->IsEmpty()) return;
  // Counts from the last request of whatever kind, so the check goes out only after a quiet spell.
  if (Time::Real() - request->LastRequestTime() < HealthCheckSeconds) return;
  request->Send<::Home::HealthCheck>(HomeRequestOption::InBackground(), {}).Ignore();
}

}  // namespace Qel
