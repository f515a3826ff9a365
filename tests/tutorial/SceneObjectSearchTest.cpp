/*
 * Builds one small tree with repeated names and checks which object each path query finds, or that
 * it finds none.
 */
#include "tests/support/EngineTest.h"
#include "tutorial/SceneObjectSearch.h"

namespace Qel {
namespace {

using SceneObjectSearchTest = EngineTest;

TEST_F(SceneObjectSearchTest, AQueryChoosesOneObjectInEachSegment) {
  const auto root = SceneObject::Create("Root");
  const auto first = SceneObject::Create("A", root);
  const auto second = SceneObject::Create("A", root);
  const auto button = SceneObject::Create("Button", first);
  const auto hidden = SceneObject::Create("Button", first);
  const auto only = SceneObject::Create("Only", second);
  hidden->SetActive(false);

  // An index counts from 0 and the last one wins, so A[0][1] is the second A. Text after a space
  // is dropped along with its index, inactive objects are found, and an empty segment finds
  // nothing.
  const std::pair<const char*, Ref<SceneObject>> cases[] = {
      {"A/Button", button},      {"A/Button[1]", hidden},   {"A/Only", nullptr}, {"A [1]/Only", only},
      {"A[0][1]", second},       {"/Root/?/*utt*", button}, {"/A", nullptr},     {"Button[1]", nullptr},
      {"Button Return", button}, {"A other[1]", first},     {"A/", nullptr},     {"A//Button", nullptr},
  };
  for (const auto& [query, expected] : cases) EXPECT_TRUE(SceneObjectSearch::FindObject(query) == expected) << query;
}

}  // namespace
}  // namespace Qel
