#pragma once

namespace Qel {

// Why the device has no account to log in with. The title screen shows a notice for every cause except the first.
enum class IntroductionCause {
  NoAccount,
  UserFileDamaged,
  AccountUnknown,  // to the server: it was transferred or deleted, or this is another server
  Recovering,      // the support has been asked for it
};

}  // namespace Qel
