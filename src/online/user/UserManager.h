#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/IGameSystem.h"
#include "core/ReactiveProperty.h"
#include "core/Singleton.h"
#include "proto/Forward.h"

namespace Qel {

// Holds the account codes stored on this device, and the record of the logged-in user. Its set-up also starts the home
// connection and the home's managers. One of the managers; it lives for the whole run.
class UserManager : public Singleton<UserManager>, public IGameSystem {
 public:
  // The session is kept alive after this long without a request.
  static constexpr double HealthCheckSeconds = 60;
  // In the preferences: the user code of the account that a run from the developers' boot menu made last.
  static constexpr std::string_view DebugUserCodeKey = "HomeNetworkDebugUserCode";

  void Setup() override;
  bool IsReady() const override { return ready; }

  // --- The account on this device. A reboot keeps it ---

  bool UserRegistered() const { return userRegistered; }
  const std::string& UserCode() const { return userCode; }
  const std::string& InquiryCode() const { return inquiryCode; }
  // There is a file for the user code, and no code could be read from it.
  bool IsUserFileDamaged() const { return userFileDamaged; }

  // Makes this the device's account. Fails, and has changed nothing, unless the code is on the disk: always await it.
  // An empty code fails with std::invalid_argument.
  Task<> CreatedUser(std::string newUserCode, int64_t newUserId);
  // Stores it, unless it is empty or known.
  void SetInquiryCode(const std::string& code);
  // Forgets the account because the server doesn't know it. The code's file is only set aside, as it may be the only
  // key to an account on another server. UserCode is kept, because the next registration sends it.
  void DropAccount();

  // --- The user who is logged in. A reboot forgets it ---

  bool IsLoggedin() const { return user != nullptr; }
  int64_t UserId() const { return userId; }
  bool IsMySelf(int64_t id) const { return id == userId; }
  // Screens edit it in place, and then call PublishUser. Throws std::logic_error while nobody is logged in.
  ::common::User& User() const;

  // Takes the login's answer, and publishes it.
  void LogIn(const ::common::User& record);
  void PublishUser() { ReactiveUser.SetValue(user); }

  bool IsVipUser() const;
  const ::common::Character& GetMainCharacter() const;
  void SetMainCharacter(const ::common::Character& character);
  // One entry for each bullet of the main deck.
  std::vector<int32_t> GetMainBulletIdList() const;
  std::vector<int32_t> GetMainBulletLevelList() const;
  std::vector<int32_t> GetMainBulletLimitBreakCountList() const;

  // Sends one only if the connection has been idle for HealthCheckSeconds.
  void SendHealthCheck();

  ReactiveProperty<std::shared_ptr<const ::common::User>> ReactiveUser;

  bool unavailable = false;          // the home server is not used in this run
  bool startedByDebugBoot = false;   // the server is told so at the registration and at the login
  bool isRecoveringAccount = false;  // the server refuses the login until the support has restored the account

 private:
  void OnCreate() override;
  void OnDestroy() override;
  Task<> SetupFirstTime();
  Task<> SetupHomeSystems();

  std::string userCode;
  std::string inquiryCode;
  bool userRegistered = false;
  bool userFileDamaged = false;

  int64_t userId = 0;
  std::shared_ptr<::common::User> user;

  bool ready = false;
  bool doReset = false;  // there has been a reboot
};

}  // namespace Qel
