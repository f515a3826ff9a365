/*
 * Runs the desktop device bridge against a PATH that holds just two small recording scripts, so
 * that a test can read which arguments would have reached the browser or the notification tool.
 * The tests act through Device() and, where a program is started, wait in AwaitCall() until the
 * scripts' shared record has something in it. The fixture changes state of the whole process, the
 * environment and the parsed options, so its destructor puts the PATH back and parses an empty
 * command line.
 */
#include <cstdlib>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/input/Clipboard.h"
#include "engine/platform/Platform.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

// The only programs on the PATH are two that write their arguments down, one to a line, and the sound's latency if they
// inherit it.
class DesktopTest : public EngineTest {
 protected:
  DesktopTest() {
    KeepPaceWithTheOutside();
    for (const char* name : {"bin/xdg-open", "bin/notify-send"}) {
      const auto program =
          folder.Write(name, "#!/bin/sh\nprintf '%s\\n' \"$@\" $PULSE_LATENCY_MSEC >>\"${0%/*}/called\"\n");
      std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    }
    setenv("PATH", (folder.path / "bin").c_str(), true);
    setenv("PULSE_LATENCY_MSEC", "32", true);  // as SoundDevice does
  }
  ~DesktopTest() override {
    setenv("PATH", realPath.c_str(), true);
    Option::Parse({});
  }

  static IDeviceBridge& Device() { return *Platform::I()->device; }
  static void PretendAWindow() { Application::I()->presentation = Presentation::Window; }

  std::string AwaitCall() {
    std::string words;
    // The file does not exist until a script has run in its own process, so a missing file counts
    // as empty and the loop goes on.
    RunUntil([&] { return !(words = AsText(ReadFile(folder.path / "bin/called").value_or(Bytes()))).empty(); });
    return words;
  }

  // Members are initialised before the constructor's body runs, so this still reads the PATH that
  // the body then replaces.
  const std::string realPath = std::getenv("PATH");
};

TEST_F(DesktopTest, TheDeviceIdIsMadeOnce) {
  const std::string id = Device().DeviceId();
  EXPECT_THAT(id, MatchesRegex("[0-9a-f]{16}"));
  Restart();
  EXPECT_EQ(Device().DeviceId(), id);

  // 0xFF is no hex digit, so the stored text cannot pass for an id, and a new one has to take its
  // place.
  ReplaceFile(Folders::Data() / "device_id", AsBytes("\xFF torn"));
  Restart();
  EXPECT_THAT(Device().DeviceId(), AllOf(MatchesRegex("[0-9a-f]{16}"), Ne(id)));
}

TEST_F(DesktopTest, AnIdThatCantBeStoredHoldsForTheRun) {
  // A folder that is not empty stands where the file belongs, so storing must fail, and the two
  // calls can agree only through an id kept in memory.
  std::filesystem::create_directories(Folders::Data() / "device_id/in the way");
  EXPECT_EQ(Device().DeviceId(), Device().DeviceId());
  EXPECT_THAT(LogText(), HasSubstr("will not outlast"));
}

TEST_F(DesktopTest, OnlyAWebAddressReachesTheBrowserAndOnlyFromAWindow) {
  for (const Presentation unattended : {Presentation::None, Presentation::Offscreen}) {
    Application::I()->presentation = unattended;
    EXPECT_FALSE(Device().OpenAddress("https://jyrn.example/", ""));
  }
  PretendAWindow();
  // Everything but a plain web address is refused, even one with a leading space. In the last, the
  // part before the @ is a user name, and the real host follows it.
  for (const char* address : {"", "--help", "/bin/sh", "file:///etc/passwd", "javascript:alert(1)", "smb://host/x",
                              " https://jyrn.example/", "https://bank.example@evil.example/"}) {
    EXPECT_FALSE(Device().OpenAddress(address, "")) << address;
  }
  // The scheme is lowered, and the space, backquotes, line break and quote become %20, %60, %0A
  // and %22, while ; $ ( ) pass unchanged. One recorded line proves that it all arrived as one
  // argument.
  EXPECT_TRUE(Device().OpenAddress("HTTPS://jyrn.example/a b?c=`id`;$(id)\n#top \"", ""));
  EXPECT_EQ(AwaitCall(), "https://jyrn.example/a%20b?c=%60id%60;$(id)%0A#top%20%22\n");

  setenv("PATH", (folder.path / "nothing").c_str(), true);
  EXPECT_FALSE(Device().OpenAddress("https://jyrn.example/", ""));
}

TEST_F(DesktopTest, AToastsTextIsNeverAnOption) {
  PretendAWindow();
  Device().ShowToast("--icon=$(id)");
  // The "--" ends the options, so a text that begins with dashes is shown as words.
  EXPECT_THAT(AwaitCall(), EndsWith("\n--\n--icon=$(id)\n"));
}

TEST_F(DesktopTest, ARequestForThePositionEndsInARefusal) {
  Option::Parse(std::vector<std::string>{"--position="});
  std::vector<bool> pauses;
  Application::I()->pausedChanged.Add(listener.Get(), [&](bool paused) { pauses.push_back(paused); });
  Device().RequestPermissions({std::string(Permission::Location)});
  // The request answers later: no pause is reported during the call, and the frames after it bring
  // a pause and its end.
  EXPECT_THAT(pauses, IsEmpty());
  RunFrames();
  EXPECT_THAT(pauses, ElementsAre(true, false));
  EXPECT_FALSE(Device().HasPermission(Permission::Location));
}

TEST_F(DesktopTest, TheCommandLineNamesTheBatteryAndThePlace) {
  using enum BatteryReading::Status;
  Option::Parse(std::vector<std::string>{"--battery=12+", "--position=35.5,-139.25"});
  EXPECT_FLOAT_EQ(Device().Battery().level, 0.12f);
  EXPECT_EQ(Device().Battery().status, Charging);
  EXPECT_TRUE(Device().HasPermission(Permission::Location) && Device().IsLocationEnabled());
  Device().StartLocation(10, 10);
  EXPECT_EQ(Device().GetLocationStatus(), LocationStatus::Running);
  EXPECT_EQ(Device().LastPosition().longitude, -139.25);
}

TEST_F(DesktopTest, SharedWordsAreCopied) {
  Device().Share("Join us", "https://jyrn.example/");
  EXPECT_EQ(Clipboard::Get(), "Join us\nhttps://jyrn.example/");
}

TEST_F(DesktopTest, APlannedNotificationIsShownUnlessItIsCancelled) {
  PretendAWindow();
  // Due a second earlier than the one that stays, so if cancelling failed, this would be the first
  // call recorded.
  Device().PlanNotification({.title = "too late", .delay = std::chrono::seconds(1)});
  Device().CancelNotifications();
  Device().PlanNotification({.title = "Vault", .text = "-- is open", .delay = std::chrono::seconds(2)});
  EXPECT_THAT(AwaitCall(), EndsWith("\n--\nVault\n-- is open\n"));
}

}  // namespace
}  // namespace Qel
