#pragma once

namespace Qel {

// Keeps other programs out of the chosen profile for as long as it lives, so that none overwrites this one's files.
// The system lets go of it however the program ends.
class ProfileLock {
 public:
  // Takes the lock if it is free, and then removes the unfinished files of writes that were killed.
  // Throws std::system_error if the profile's folder can't be written.
  ProfileLock();
  ~ProfileLock();
  ProfileLock(const ProfileLock&) = delete;
  ProfileLock& operator=(const ProfileLock&) = delete;

  // False if another program has the profile.
  bool IsHeld() const { return isHeld; }

 private:
  int file = -1;
  bool isHeld = false;
};

}  // namespace Qel
