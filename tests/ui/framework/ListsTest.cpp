/*
 * Runs two kinds of scrolling list on a simulated square screen, with frames, gestures and page
 * answers given by the test. PostList shows posts and asks for further ones through
 * `fetchModelFunc`, while WordList shows plain strings in one of two row kinds. The fixture builds
 * the post list from JSON, and a test fills it with Setup, runs frames so that layout and fetching
 * can happen, and then looks at rows, requests and indicators.
 */
#include "engine/task/Source.h"
#include "engine/ui/graphics/Text.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "ui/framework/lists/RowList.h"

namespace Qel {
namespace {

struct Post : SimpleItemModel {
  std::string text;
};

class PostList final : public FetchList<Post, SimpleItemViewsHolder> {
  void UpdateViewsHolder(SimpleItemViewsHolder& row, const Post& post) override {
    row.root->object->Get<Text>()->SetText(post.text);
  }
};
const Registered<PostList> registered;

// Ten rows are in sight.
class ListsTest : public SquareScreenTest {
 protected:
  // The numbers here carry the tests: a row with one line of text is 100 high on a screen of 1000,
  // ten items are to be held ahead of those in sight, and the list stops at 35.
  ListsTest() {
    Show(R"({"name": "List", "components": {
        "HitArea": {}, "PostList": {"rows": ["**/Row"], "preFetchedItemsCount": 10, "totalCapacity": 35},
        "PullToRefresh": {"indicator": "**/Gizmo"}, "ListViewGuide": {"startGuide": "**/Up", "endGuide": "**/Down"}},
      "children": [
        {"name": "Row", "components": {"RectTransform": {"size": [0, 100]}, "Text": {"size": 80}, "ContentSizeFitter": {"height": true}}},
        {"name": "Gizmo", "active": false, "components": {"RectTransform": {"size": [9, 9]}, "PullToRefreshSimpleGizmo": {"listObject": "**/List"}}},
        {"name": "Up", "components": {"RectTransform": {"size": [9, 9]}}},
        {"name": "Down", "components": {"RectTransform": {"size": [9, 9]}}}]})");
    list = Find<PostList>("List");
  }

  static std::vector<Post> Posts(int count, const std::string& text = "a") {
    return {size_t(count), Post{.text = text}};
  }
  // Each request waits until the test answers `page`.
  void HoldPages() {
    // `emplace` replaces the source of the request before, so a test must answer one page before
    // it lets the next request come. The pair records how many items were held and how many were
    // wanted.
    list->fetchModelFunc = [this](int held, int wanted) {
      requests.emplace_back(held, wanted);
      return page.emplace(listener.Get()).Answer();
    };
  }

  Ref<PostList> list;
  std::optional<Source<std::vector<Post>>> page;
  std::vector<std::pair<int, int>> requests;
};

// Ten rows in sight and ten ahead make 20, so 15 items lead to a request and so do 18, but 28 do
// not until the list is scrolled. The last request wants 7 because 35 - 28 = 7.
TEST_F(ListsTest, FetchesOnePageAtATimeAheadOfTheViewerAndUpToItsCapacity) {
  HoldPages();
  RunFrames(3);
  EXPECT_TRUE(requests.empty()) << "the first page is the owner's";
  list->Setup(Posts(15));
  RunFrames(5);
  page->Set(Posts(3));
  RunFrames(5);
  page->Set(Posts(10));
  RunFrames(5);
  list->ScrollTo(27);
  RunFrames(5);
  // An empty page ends the fetching although 28 items are still below the capacity of 35.
  page->Set(Posts(0));
  RunFrames(5);
  EXPECT_EQ(requests, (std::vector<std::pair<int, int>>{{15, 10}, {18, 10}, {28, 7}}));
  EXPECT_TRUE(list->noMoreData);
}

TEST_F(ListsTest, AFailedPageIsAskedForAgainAfterAScrollAndALatePageIsDropped) {
  int attempts = 0;
  // Without co_await or co_return this lambda is a plain function, so the error leaves the call
  // itself and does not arrive through a task. The list has to bear that too, and must not try
  // again in each frame.
  list->fetchModelFunc = [&](int, int) -> Task<std::vector<Post>> {
    ++attempts;
    throw std::runtime_error("refused");
  };
  list->Setup(Posts(15));
  RunFrames(5);
  EXPECT_EQ(attempts, 1);

  HoldPages();
  list->ScrollTo(2);
  RunFrames(3);
  ASSERT_TRUE(list->IsFetching());
  // The reset comes while a request is still out. Its ten posts belong to the old items, so the
  // count must stay 35 and not become 45.
  list->ResetItems(Posts(35));
  page->Set(Posts(10));
  RunFrames(3);
  EXPECT_EQ(list->Data().Count(), 35);
}

TEST_F(ListsTest, ARowIsMeasuredOnceAndOnlyTheFirstMatchIsRemoved) {
  // Two lines make the row 200 high instead of 100. Once measured, the row has its pending flag
  // cleared and its fitter switched off. Of the two "b" posts one has to remain, which leaves two
  // items.
  list->Setup({{.text = "one\ntwo"}, {.text = "b"}, {.text = "b"}});
  RunFrames(2);
  EXPECT_EQ(list->VisibleRow(0).root->Size().y, 200);
  EXPECT_FALSE(list->Data()[0].hasPendingSizeChange);
  EXPECT_FALSE(list->VisibleRow(0).root->object->Get<ContentSizeFitter>()->IsEnabled());
  EXPECT_TRUE(RemoveOne(list->Data(), [](const Post& post) { return post.text == "b"; }));
  EXPECT_FALSE(RemoveOne(list->Data(), [](const Post& post) { return post.text == "c"; }));
  EXPECT_EQ(list->ItemCount(), 2);
}

TEST_F(ListsTest, APullPausesTheListUntilItsRefreshHasEndedEvenByFailing) {
  list->Setup(Posts(40));
  Source<> refresh(listener.Get());
  Task<> refreshing;
  // The task is kept outside the callback so that the test can read its failure later, and
  // `refresh` holds the refreshing open until the test ends it.
  list->AddPullToRefresh([&] { refreshing = list->PullToRefresh([&] { return refresh.Answer(); }); });
  Play("down 0 0.5,0.9; move 0 0.5,0.1 0.3");
  EXPECT_LT(Find("Gizmo")->LocalPosition().y, -100);
  Play("up 0; wait 0.1");
  EXPECT_FALSE(list->IsEnabled());

  refresh.Fail(std::make_exception_ptr(std::runtime_error("refused")));
  RunFrames(2);
  EXPECT_THROW(refreshing.Result(), std::runtime_error);
  EXPECT_TRUE(list->IsEnabled());
  EXPECT_FALSE(Find("Gizmo")->IsActiveSelf());
  EXPECT_EQ(Find("Gizmo")->LocalPosition().y, 0);
}

TEST_F(ListsTest, AnArrowBouncesWhereEnoughContentIsHidden) {
  list->Setup(Posts(40));
  // Forty rows are 4000 long, of which 3000 are hidden. At 0.8 there are 600 above the view, too
  // few for the upper arrow, and at 0.7 there are 900, which is enough.
  for (const auto& [position, showsUp] : {std::pair(0.8f, false), std::pair(0.7f, true)}) {
    RunFrames(2);
    list->SetNormalizedPosition(1, position);
    RunFrames(2);
    EXPECT_EQ(Find("Up")->IsActiveSelf(), showsUp);
    EXPECT_TRUE(Find("Down")->IsActiveSelf());
  }
  EXPECT_GT(Find("Down")->LocalPosition().y, 0);
  EXPECT_FLOAT_EQ(Find("Up")->LocalPosition().y, -Find("Down")->LocalPosition().y);
  // Three rows take 300 of the 1000, so nothing is hidden and the arrow has to go.
  list->ResetItems(Posts(3));
  RunFrames(2);
  EXPECT_FALSE(Find("Down")->IsActiveSelf());
}

struct WordRow : Component {
  void Show(const std::string& word) const { object->Get<Text>()->SetText(word); }
};
struct WordList final : RowList<std::string, WordRow> {
  // The kind is an index into "rows" of the JSON: 0 takes the Word template and 1 the Gap
  // template.
  int KindOf(const std::string& word) const override { return word.empty() ? 1 : 0; }
};
const Registered<WordRow, WordList> rowList;

TEST_F(ListsTest, ARowListHasSeveralKindsOfRowAndOneTextForNone) {
  Show(
      R"({"name": "Words", "components": {"HitArea": {}, "WordList": {"rows": ["**/Word", "**/Gap"], "empty": "**/Nothing"}}, "children": [
    {"name": "Word", "components": {"RectTransform": {"size": [0, 100]}, "Text": {}, "WordRow": {}}},
    {"name": "Gap", "components": {"RectTransform": {"size": [0, 30]}, "Text": {}, "WordRow": {}}},
    {"name": "Nothing", "active": false}]})");
  const Ref<WordList> words = Find<WordList>("Words");
  int made = 0;
  words->onRowMade.Add(listener.Get(), [&](WordRow&) { ++made; });
  EXPECT_FALSE(Find("Nothing")->IsActiveSelf()) << "the answer is still to come";
  words->SetRows({"a", "", "b"});
  RunFrames(2);
  EXPECT_EQ(made, 3);
  // Two words of 100 and one gap of 30 give 230, which shows that the empty string took the second
  // template.
  EXPECT_EQ(words->ContentLength(1), 230);

  RowHolder& grown = words->VisibleRow(0);
  grown.root->object->Get<Text>()->SetText("one\ntwo\nthree\nfour");
  // The text was changed behind the list's back, so the list has to be told to measure again. The
  // next row must then start where the grown one ends, counted down from the top at 1000.
  words->Remeasure(grown);
  RunFrames(2);
  EXPECT_EQ(words->VisibleRow(1).root->ScreenBounds().Max().y, 1000 - grown.root->Size().y);
  EXPECT_GT(grown.root->Size().y, 100);
  words->SetRows({});
  EXPECT_TRUE(Find("Nothing")->IsActiveSelf());
}

}  // namespace
}  // namespace Qel
