#pragma once

namespace Qel {

// Locks the chosen profile, so that no other process overwrites its files. The operating system releases the lock
// however the program ends.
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
