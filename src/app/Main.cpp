/*
 * Starts the program: main sets the title, then hands control to Application::Main with the
 * function that loads the first scene. A start-up pass registered here claims the profile on a
 * client.
 */
#include "app/FirstScene.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/storage/ProfileLock.h"

namespace Qel {
namespace {

// Two clients on one profile would overwrite each other's account.
void LockProfile() {
  if (Application::I()->isServer) return;
  // Static, so that the lock is held until the process ends.
  static const ProfileLock lock;
  if (lock.IsHeld()) return;
  Log::Error("another J.Y.R.N is running on this profile: start a second one with --profile NAME");
  Application::I()->Quit(1);
}

constexpr int BeforeAllOthers = -1000;
const FramePass locking(FrameStage::Startup, "Profile lock", &LockProfile, BeforeAllOthers);

}  // namespace
}  // namespace Qel

int main(int argc, char** argv) {
  Qel::Application::I()->title = "J.Y.R.N";
  return Qel::Application::Main(argc, argv, "jyrn", &Qel::LoadFirstScene);
}
