/*
 * Restarts the application with different command lines and checks the shape of the screen, its
 * usable area, the pictures written by --capture and the drawing on request. Two more checks cover
 * the size of a window on a small monitor and the disk space kept for the driver's shader cache.
 */
#include <sys/stat.h>

#include "engine/app/Option.h"
#include "engine/base/Finally.h"
#include "engine/display/Capture.h"
#include "engine/display/Display.h"
#include "engine/display/DriverCache.h"
#include "engine/display/Surface.h"
#include "engine/storage/Files.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

class DisplayTest : public PictureTest {
 protected:
  // Options outlive the application, so they are cleared for the next test.
  ~DisplayTest() override { Option::Parse({}); }

  void RestartWith(const std::vector<std::string>& arguments) {
    Option::Parse(arguments);
    Restart();
  }
};

TEST_F(DisplayTest, TakesAPhonesShapeFromTheCommandLine) {
  RestartWith({"--screen", "54x117", "--insets", "7,5"});
  EXPECT_EQ(NextPicture().size, Vec2Int(54, 117));
  // Screen coordinates start at the bottom: 7 off the top and 5 off the bottom leave 117 - 7 - 5 =
  // 105. The window's y runs down, so 17 becomes 117 - 17 = 100.
  EXPECT_EQ(Screen::I()->SafeArea(), (Rect{0, 5, 54, 105}));
  EXPECT_EQ(Display::I()->WindowToScreen({4, 17}), Vec2(4, 100));
}

TEST_F(DisplayTest, RefusesAShapeThatMakesNoSense) {
  for (const char* option : {"--screen=0x10", "--screen=10", "--screen=9x9y", "--insets=1,2,3", "--insets=-1,2"}) {
    RestartWith({option});
    EXPECT_TRUE(Application::I()->IsQuitting()) << option;
    EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("such as")));
  }
}

TEST(WindowSize, ShrinksInItsOwnShapeWhereTheMonitorHasNoRoom) {
  // 540 x 960 fits the first room. In the second the height limits it, 696 * 540 / 960 = 391.5,
  // cut to 391; in the third the width does, 270 * 960 / 540 = 480.
  const std::pair<Vec2Int, Vec2Int> sizesByRoom[] = {
      {{1920, 1008}, {540, 960}}, {{1366, 696}, {391, 696}}, {{270, 1008}, {270, 480}}};
  for (const auto& [room, size] : sizesByRoom) EXPECT_EQ(ShrinkToFit({540, 960}, room), size);
}

TEST_F(DisplayTest, CapturesOnePictureASecond) {
  const std::filesystem::path pictures = folder.path / "pictures";
  RestartWith({"--capture", pictures});
  RunFor(2.5);
  EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(pictures)), 2);
  EXPECT_EQ(Image::Decode(ReadFile(pictures / "0002.png").value()).size, Vec2Int(64, 64));
}

TEST_F(DisplayTest, APictureThatCannotBeWrittenEndsTheRun) {
  // A folder can't be made below a plain file.
  RestartWith({"--capture", folder.Write("a file", "") / "pictures"});
  RunUntil([] { return Application::I()->IsQuitting(); }, 2);
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("--capture")));
}

TEST_F(DisplayTest, OnRequestOnlyTheCapturedFramesAreDrawn) {
  RestartWith({"--capture", folder.path / "pictures"});
  Application::I()->drawsOnRequest = true;
  int drawn = 0;
  for (int frame = 0; frame < 150; ++frame) {
    RunFrames();
    drawn += Gpu::I()->IsFrameDrawn();
  }
  EXPECT_EQ(drawn, 2);
  EXPECT_TRUE(ReadFile(folder.path / "pictures/0002.png"));

  // Asking for a picture makes the next frame a drawn one.
  const Task<> saving = SaveScreenPicture(folder.path / "asked.png");
  RunFrames();
  EXPECT_TRUE(Gpu::I()->IsFrameDrawn());
  Await(saving);
  EXPECT_TRUE(ReadFile(folder.path / "asked.png"));
}

// Otherwise Mesa would end the program with SIGBUS at its next new shader.
TEST_F(DisplayTest, TheIndexOfTheDriversShadersKeepsItsSpaceOnAFullDisk) {
  setenv("MESA_SHADER_CACHE_DIR", folder.path.c_str(), true);
  // Runs even if the ASSERT below leaves the test early.
  const Finally resetting([] { unsetenv("MESA_SHADER_CACHE_DIR"); });
  ReserveDriverCache();
  struct stat index{};
  ASSERT_EQ(stat((folder.path / "mesa_shader_cache/index").c_str(), &index), 0);
  EXPECT_GT(index.st_size, 0);
  // st_blocks counts units of 512 bytes. A file with holes has fewer than its size needs, so this
  // shows that the space is really taken.
  EXPECT_GE(index.st_blocks * 512, index.st_size);
}

}  // namespace
}  // namespace Qel
