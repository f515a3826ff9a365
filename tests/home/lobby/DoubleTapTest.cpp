#include <set>

#include <fmt/ranges.h>

#include "engine/app/Screen.h"
#include "engine/input/InputScript.h"
#include "engine/scene/Search.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/controls/Touchable.h"
#include "engine/ui/layout/RectTransform.h"
#include "home/lobby/StateHomeOnline.h"
#include "tests/game/GameTest.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {
namespace {

using Names = std::set<std::string>;

Names OpenScreens() {
  if (!StateHomeOnline::Running()) return {"no lobby"};
  Names names;
  for (const Ref<BaseView>& view : FindObjectsOfType<BaseView>()) {
    if (view->IsVisible() && view->IsActiveContainer()) names.insert(view->object->name);
  }
  return names;
}

// As a script's places.
std::vector<std::string> ControlsInReach() {
  std::vector<std::string> places;
  const Vec2 size = Screen::I()->Size();
  for (const Ref<Selectable>& control : FindObjectsOfType<Selectable>()) {
    const RectTransform& area = RectTransform::Of(*control->object);
    const Vec2 center = area.LocalToScreen(area.LocalRect().Center());
    const bool changesByItself = control->object->name.starts_with("Banner");
    if (changesByItself || !Rect::MinMax({}, size).Contains(center) || !IsTouchable(*control->object, center)) continue;
    places.push_back(fmt::format("{:.4f},{:.4f}", center.x / size.x, center.y / size.y));
  }
  return places;
}

class DoubleTapTest : public GameTest {
 protected:
  DoubleTapTest() { EnterLobby(); }

  void EnterLobby() {
    LaunchAs("Joe");
    Play("wait 2");
    atHome = OpenScreens();
  }

  void GoHome() {
    for (int i = 0; i < 8 && StateHomeOnline::Running(); ++i) {
      if (OpenScreens() == atHome) return;
      Play("key Escape; wait 1");
    }
    server.reset();  // the last tap has led to a match or a draw
    StartServer();
    EnterLobby();
    TakeErrors();  // of a match that was still loading
  }

  // What is open after these steps, which begin in the lobby. The last ones come as quickly as from a finger.
  Names After(const std::string& way, const std::string& taps) {
    GoHome();
    Play(way + "wait 0");
    const Task<> tapping = InputScript::Play(taps);
    while (!tapping.IsDone()) RunFrames();
    tapping.Result();
    Play("wait 1");
    return OpenScreens();
  }

  Names atHome;
};

// Of each button of the lobby, and of the screens that those open.
TEST_F(DoubleTapTest, TheSecondTapDoesNothingElse) {
  std::set<Names> known{atHome};
  std::vector<std::string> ways{""};  // to the screens
  for (size_t i = 0; i < ways.size(); ++i) {
    const std::string way = ways[i];
    const Names screens = After(way, "wait 0");
    for (const std::string& place : ControlsInReach()) {
      const std::string tap = fmt::format("tap {}; ", place);
      const Names once = After(way, tap);
      if (way.empty() && known.insert(once).second && StateHomeOnline::Running()) ways.push_back(tap + "wait 1; ");
      const bool opensOrCloses = once != screens && StateHomeOnline::Running();
      if (opensOrCloses) EXPECT_EQ(After(way, tap + "wait 0.3; tap ~0.004,0.003"), once) << way << tap;
    }
  }
}

}  // namespace
}  // namespace Qel
