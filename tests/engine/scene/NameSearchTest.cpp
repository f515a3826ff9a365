/*
 * Checks that a search by name passes over an inactive object, and that a path may begin at any
 * depth but must name direct children: Screen/Title leaves out Panel and finds nothing.
 */
#include "engine/scene/NameSearch.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using NameSearchTest = EngineTest;

TEST_F(NameSearchTest, FindsActiveObjectsByNameOrPathAtAnyDepth) {
  const auto hidden = SceneObject::Create("Title", SceneObject::Create("Panel"));
  hidden->SetActive(false);
  const auto shown = SceneObject::Create("Title", SceneObject::Create("Panel", SceneObject::Create("Screen")));
  EXPECT_EQ(FindObjectNamed("Title"), shown);
  EXPECT_EQ(FindObjectNamed("Panel/Title"), shown);
  EXPECT_FALSE(FindObjectNamed("Screen/Title"));
}

}  // namespace
}  // namespace Qel
