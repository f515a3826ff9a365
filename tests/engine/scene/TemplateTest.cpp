/*
 * Checks how scene trees written as JSON become templates, and templates become living copies. A
 * Panel with references, an asset, a mask and an event serves as the sample: it is parsed, copied,
 * written out again and built upon by another template. Fields names the values for reading and
 * writing alike, and titleAtCreation records whether OnCreate ran and what it could see.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/fields/Fields.h"
#include "engine/scene/BoundEvent.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Search.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using TemplateTest = EngineTest;

struct IShown {
  virtual ~IShown() = default;
};

enum class Align { Left, Right };

struct Caption : IShown, Component {
  void Fields(FieldVisitor& f) override {
    f("text", text);
    f("align", align);
    f.Function("Clear", &Caption::Clear);
  }
  void Clear() { text.clear(); }

  std::string text = "default";
  Align align = Align::Left;
};

struct Row {
  void Fields(FieldVisitor& f) { f("captions", captions); }
  std::vector<Ref<Caption>> captions;
};

struct Panel : Component {
  void Fields(FieldVisitor& f) override {
    f("title", title);
    f("shown", shown);
    f("body", body);
    f("rows", rows);
    f("note", note);
    f("mask", mask);
    f("onClose", onClose.calls);
  }
  void OnCreate() override { titleAtCreation = title ? title->text : ""; }

  Ref<Caption> title;
  Ref<IShown> shown;
  Ref<SceneObject> body;
  std::vector<Row> rows;
  AssetRef<TextAsset> note;
  LayerMask mask;
  BoundEvent<> onClose;
  std::string titleAtCreation = "not created";
};

const Registered<Caption, Panel> registered;

// Paths start at the object that holds the component: Body/Title names a child's child, ** stands
// for any depth, and Caption#2 is the second component of its class on that object. An @ leads to
// an asset.
constexpr std::string_view PanelText = R"({
  "layer": "UI", "rotation": [0, 90, 0], "scale": 2,
  "components": {"Panel": {
    "title": "Body/Title", "shown": "**/Title:Caption#2", "body": "Body", "note": "@Note.txt", "mask": ["UI", 9],
    "rows": [{"captions": ["Body/Title", null]}], "onClose": [{"target": "Body/Title", "function": "Clear"}]
  }},
  "children": [{"name": "Body", "children": [
    {"name": "Title", "components": {"Caption": {"text": "hello", "align": "Right"}, "Caption#2": {"enabled": false}}}
  ]}]
})";

TEST_F(TemplateTest, CanBeReadButDoesNotRunAndItsCopiesReferToThemselves) {
  AddAsset("Note.txt", "note");
  AssetRef<Template> original = ParseTemplate(PanelText);
  EXPECT_EQ(original->Root().GetInChildren<Caption>()->align, Align::Right);
  EXPECT_EQ(original->Root().Get<Panel>()->titleAtCreation, "not created");
  EXPECT_FALSE(FindObjectOfType<Panel>());

  const Ref<SceneObject> copy = Instantiate(original, {1, 2, 3}, Quat());
  // The copy has to live on without its template.
  original = nullptr;
  RunFrames();
  const Ref<Panel> panel = copy->Get<Panel>();
  // References are filled in before OnCreate runs, so it could already read the title's text.
  EXPECT_EQ(panel->titleAtCreation, "hello");
  EXPECT_EQ(panel->body->Path(), "Test(Clone)/Body");
  EXPECT_EQ(panel->shown, panel->title->object->GetAll<Caption>().back());
  EXPECT_FALSE(panel->shown.As<Caption>()->IsEnabled());
  EXPECT_THAT(panel->rows.at(0).captions, ElementsAre(panel->title, nullptr));
  EXPECT_EQ(panel->note->Text(), "note");
  EXPECT_EQ(panel->mask, LayerMask::Of(Layers::UI, 9, Layers::None));
  panel->onClose();
  EXPECT_EQ(panel->title->text, "");
}

TEST_F(TemplateTest, ACopyKeepsReferencesThatLeaveItsTree) {
  const Ref<Caption> outside = SceneObject::Create("Outside")->Add<Caption>();
  const Ref<Panel> panel = SceneObject::Create("Panel")->Add<Panel>();
  panel->title = outside;
  // A reference within the tree is turned to the copied object, but this one leads outside and is
  // left as it is.
  EXPECT_EQ(Instantiate(*panel->object)->Get<Panel>()->title, outside);
}

TEST_F(TemplateTest, SurvivesBeingWrittenAndReadAgain) {
  AddAsset("Note.txt", "note");
  const std::string text = TreeToJson(ParseTemplate(PanelText)->Root()).ToText();
  // The ** has become the full path, so the written text differs from PanelText; that is why the
  // second writing is compared with the first.
  EXPECT_THAT(text, HasSubstr("Body/Title:Caption#2"));
  EXPECT_EQ(TreeToJson(ParseTemplate(text)->Root()).ToText(), text);
}

TEST_F(TemplateTest, BuildsOnOtherTemplatesAndOnWholeFolders) {
  AddAsset("Note.txt", "note");
  AddAsset("Kit/Panel.prefab", PanelText);
  AddAsset("Kit/Plain.prefab", "{}");
  AddAsset("Screen.prefab", R"({"children": [
    {"template": "@Kit/Panel.prefab", "name": "Mine", "children": [
      {"name": "Body", "children": [{"name": "Title", "components": {"Caption": {"text": "changed"}}}, {"name": "More"}]}
    ]},
    {"folder": "@Kit/"}
  ]})");
  const Ref<SceneObject> screen = Instantiate(Await(BuiltinAssets::I()->Load<Template>("Screen.prefab")));
  // Children are matched by name, so the entry changes the existing Title: its text is replaced,
  // its alignment stays, More is added beside it, and the Panel's reference still leads there.
  const Ref<Caption> title = screen->FindChild("Mine")->Get<Panel>()->title;
  EXPECT_EQ(title->text, "changed");
  EXPECT_EQ(title->align, Align::Right);
  EXPECT_TRUE(screen->FindChild("Mine/Body/More"));
  EXPECT_EQ(screen->FindChild("Panel")->Get<Panel>()->title->text, "hello");
  // Mine, and one child for each of the two templates in the folder.
  EXPECT_EQ(screen->ChildCount(), 3u);
}

TEST_F(TemplateTest, EachMistakeCostsOneLineAndOnlyItself) {
  // Caption#1 means the same component as Caption, hence "written twice". The path "." is the
  // object itself, which has no Caption to offer.
  const std::pair<std::string_view, std::string_view> cases[] = {
      {R"("components": {"Gone": {}})", "Test.prefab: Bad.Gone: unknown component"},
      {R"("components": {"Caption": {"txet": "x"}})", "Bad.Caption: unknown field 'txet'"},
      {R"("components": {"Caption": {"text": 3}})", "Bad.Caption.text: "},
      {R"("components": {"Caption": {"align": "Up"}})", "Align has no value 'Up'"},
      {R"("components": {"Caption": {}, "Caption#1": {}})", "written twice"},
      {R"("components": {"Panel": {"title": "Nowhere"}})", "Bad.Panel.title: there is no object at 'Nowhere'"},
      {R"("components": {"Panel": {"title": "."}})", "nothing that fits"},
      {R"("components": {"Panel": {"note": "@Missing.txt"}})", "Missing.txt: there is no such"},
      {R"("position": [1, 2])", "Bad.position: expected 3 numbers"},
      {R"("layer": 32)", "there is no layer 32"},
      {R"("children": [7])", "a scene object is written as"},
  };
  for (const auto& [mistake, message] : cases) {
    const auto read =
        ParseTemplate(fmt::format(R"({{"children": [{{"name": "Bad", {}}}, {{"name": "Good"}}]}})", mistake));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr(message)));
    // Bad survives its own mistake, so both children are there, even where its own child list is
    // what is wrong.
    EXPECT_EQ(Instantiate(read)->ChildCount(), 2u);
  }
}

}  // namespace
}  // namespace Qel
