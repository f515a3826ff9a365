/*
 * Checks how tabs in a group react to a click and to a change made by code. The fixture builds the
 * tabs from a template and writes down every event they raise in one string, which Click returns
 * and empties, so a test can compare both the events and their order. The marker's position is
 * read after a number of frames, because it moves over time.
 */
#include "engine/ui/graphics/Text.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

// Two tabs in a group, 200 units apart, with a marker.
class ButtonToggleTest : public ScreensTest {
 protected:
  ButtonToggleTest() {
    tabs = Instantiate(ParseTemplate(R"({
      "components": {"RectTransform": {"size": [600, 100]}, "ButtonToggleGroup": {},
                     "ButtonToggleAnchor": {"anchorContainer": ".", "buttonToggles": ["A", "B"]}},
      "children": [
        {"name": "A", "components": {"RectTransform": {"size": [100, 100]}, "Shape": {}, "Button": {},
                                     "ButtonToggle": {"group": ".", "isOn": true, "anchor": "A/Marker"}},
         "children": [{"name": "Marker"}]},
        {"name": "B", "components": {"RectTransform": {"size": [100, 100], "position": [200, 0]}, "Shape": {}, "Button": {},
                                     "ButtonToggle": {"group": ".", "anchor": "B/Marker"}, "ButtonToggleFontColor": {}},
         "children": [
           {"name": "Marker"}, {"name": "Caption", "components": {"Text": {}}},
           {"name": "Lock", "components": {"ButtonToggleImage": {"switchActiveSelf": true, "condition": "Disabled"}}}]}]})"));
    for (const std::string name : {"A", "B"}) {
      ButtonToggle& toggle = Tab(name);
      toggle.OnClick.Add(listener.Get(), [this, name] { heard += "click" + name + " "; });
      toggle.OnToggleOn.Add(listener.Get(), [this, name] { heard += "on" + name + " "; });
      toggle.OnToggleOff.Add(listener.Get(), [this, name] { heard += "off" + name + " "; });
    }
    RunFrames(2);
  }

  ButtonToggle& Tab(const std::string& name) const { return *tabs->FindChild(name)->Get<ButtonToggle>(); }
  std::string Click(const std::string& name) {
    Tab(name).object->Get<Button>()->Click();
    return std::exchange(heard, {});
  }
  // The template gives the root two children, A and B, so the marker is the third, at index 2.
  float MarkerX() const { return tabs->Child(2)->LocalPosition().x; }

  Ref<SceneObject> tabs;
  std::string heard;
};

TEST_F(ButtonToggleTest, AClickSwitchesTheOthersOffAndTheMarkerOvershootsOnItsWay) {
  // A is already on and the group does not let its last tab go off, so only the click is heard.
  EXPECT_EQ(Click("A"), "clickA ");
  EXPECT_EQ(Click("B"), "clickB offA onB ");
  RunFrames(7);
  // B lies at 200. After 7 frames the marker is past 210, and after 17 it has come back to rest on
  // 200.
  EXPECT_GT(MarkerX(), 210);
  RunFrames(10);
  EXPECT_FLOAT_EQ(MarkerX(), 200);

  tabs->Get<ButtonToggleGroup>()->allowSwitchOff = true;
  EXPECT_EQ(Click("B"), "clickB offB ");
}

TEST_F(ButtonToggleTest, CodeChangesTheLookButRaisesNothing) {
  const SceneObject& tab = *Tab("B").object;
  Tab("B").ToggleOn();
  RunFrames(20);
  EXPECT_EQ(heard, "");
  // Twenty frames would have been enough for the whole way, so the marker was never sent off.
  EXPECT_EQ(MarkerX(), 0);
  EXPECT_EQ(tab.FindChild("Caption")->Get<Text>()->GetColor(), Color(0, 0, 0, 1));
  EXPECT_FALSE(tab.FindChild("Lock")->IsActiveSelf());

  // Lock shows itself only under the condition Disabled, and it takes a frame to follow the
  // button.
  tab.Get<Button>()->SetInteractable(false);
  RunFrames();
  EXPECT_TRUE(tab.FindChild("Lock")->IsActiveSelf());
}

}  // namespace
}  // namespace Qel
