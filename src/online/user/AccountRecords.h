#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Qel {

// The account's key on the home server, as HomeStorage keeps it.
struct AuthData {
  static constexpr std::string_view Key = "USER_CODE";
  void Fields(auto& f) { f("UserCode", userCode); }

  std::string userCode;
};

// The code that the player gives to the support, as HomeStorage keeps it.
struct InquiryCodeData {
  static constexpr std::string_view Key = "INQUIRY_CODE";
  void Fields(auto& f) { f("InquiryCode", inquiryCode); }

  std::string inquiryCode;
};

// An account that a sign-in to the platform has found. It is never stored.
struct AccountInfo {
  std::string userCode;
  int64_t userId = 0;
  std::string playerName;
  int32_t iconId = 0;
  int32_t battleRank = 0;
  int64_t lastActiveDate = 0;  // Unix seconds
};

}  // namespace Qel
