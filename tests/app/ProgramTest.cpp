#include <cstdio>

#include "app/FirstScene.h"
#include "app/states/StateServerStart.h"
#include "battle/session/StateBattle.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/frame/Time.h"
#include "engine/storage/Folders.h"
#include "tests/game/GameTest.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

// Starts the real program in an empty home folder, and ends it in good order when its log shows `awaited`.
// Gives the log, with the exit code last.
std::string RunUntilLogged(std::string_view options, std::string_view awaited) {
  constexpr std::string_view Script = R"(
    export XDG_DATA_HOME='{home}' XDG_CACHE_HOME='{home}'
    cd '{home}' && : >log
    '{program}' {options} --seconds 120 2>log &
    while kill -0 $! 2>/dev/null && ! grep -q '{awaited}' log; do sleep 0.05; done
    kill $!; wait $!; echo "exit $?" >>log; cat log)";
  const TemporaryFolder home;
  const std::string script = fmt::format(Script, fmt::arg("home", home.path.string()),
                                         fmt::arg("program", (Folders::Program() / "jyrn").string()),
                                         fmt::arg("options", options), fmt::arg("awaited", awaited));
  const std::unique_ptr<FILE, int (*)(FILE*)> output(popen(script.c_str(), "r"), &pclose);
  std::string log;
  for (int letter = 0; (letter = std::fgetc(output.get())) != EOF;) log += static_cast<char>(letter);
  return log;
}

TEST(ProgramTest, AClientBootsIntoTheLogin) {
  const std::string log = RunUntilLogged("--headless", "entering StateLogin");
  ASSERT_THAT(log, HasSubstr("entering StateLogin"));
  EXPECT_THAT(log.substr(0, log.find("entering StateLogin")), Not(HasSubstr(" error ")));
  EXPECT_THAT(log, EndsWith("exit 0\n"));
}

using ServerProgramTest = GameTest;

TEST_F(ServerProgramTest, LoadsItsStageWithoutALoginAndEndsOnASignal) {
  const std::string log =
      RunUntilLogged("--server --port 0 --stage 102 --home " + server->Address(), "battle is ready");
  EXPECT_THAT(log, AllOf(HasSubstr("battle is ready"), Not(HasSubstr(" error ")), EndsWith("exit 0\n")));
  EXPECT_EQ(TimesSeen("login"), 0);
}

TEST_F(ServerProgramTest, FailsWithoutItsOnlyMatch) {
  const std::string log = RunUntilLogged("--server --once --port 0 --stage 9999 --home " + server->Address(), "never");
  EXPECT_THAT(log, AllOf(HasSubstr("there is no stage 9999"), EndsWith("exit 1\n")));
}

TEST_F(ServerProgramTest, GivesUpAHomeServerThatIsGoneIfItIsForOneMatch) {
  Option::Parse(std::vector<std::string>{"--once", "--home=" + server->Address()});
  server.reset();
  Restart();
  Application::I()->isServer = true;
  LoadFirstScene();
  PlayUntil([] { return Application::I()->IsQuitting(); });
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("the battle server can't start")));
  Option::Parse({});
}

TEST_F(ServerProgramTest, WaitsAfterAMatchThatCouldNotStart) {
  Option::Parse(std::vector<std::string>{"--port=0", "--stage=9999", "--home=" + server->Address()});
  Restart();
  Application::I()->isServer = true;
  LoadFirstScene();
  PlayUntil(IsIn<StateBattle>);
  PlayUntil(IsIn<StateServerStart>);
  const double failed = Time::Real();
  PlayUntil(IsIn<StateBattle>);
  EXPECT_GT(Time::Real() - failed, 5);
  Option::Parse({});
}

TEST(ProgramTest, AServerThatCannotStartSaysSoAndFails) {
  EXPECT_THAT(RunUntilLogged("--server --init-info missing.json", "never"),
              AllOf(HasSubstr("missing.json"), EndsWith("exit 1\n")));
  EXPECT_THAT(RunUntilLogged("--server --port 65536", "never"), AllOf(HasSubstr("--port"), EndsWith("exit 2\n")));
}

}  // namespace
}  // namespace Qel
