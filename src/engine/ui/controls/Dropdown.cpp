/*
 * Keeps a chosen index among `options` and shows its text in the caption. Open makes a shield
 * under the root canvas, copies `list` onto it, adds a row for each option, then fits the height
 * and scrolls. A row's toggle leads to Choose and a click on the shield to Close. `openList` is
 * the one mark of being open, and destroying its parent, the shield, removes all that Open made.
 */
#include "engine/ui/controls/Dropdown.h"

#include "engine/scene/Template.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/ScrollView.h"

namespace Qel {
namespace {

const Registered<Dropdown> registered;

std::optional<int> SortOrderAt(Ref<SceneObject> object) {
  for (; object; object = object->Parent()) {
    if (const Ref<Canvas> canvas = object->Get<Canvas>(); canvas && canvas->SortOrder()) return canvas->SortOrder();
  }
  return std::nullopt;
}

// Places the rectangle at `wanted`, moved as little as needed to lie inside its parent.
void PlaceWithinParent(RectTransform& rectangle, const Rect& wanted) {
  const Rect room = RectTransform::Of(*rectangle.object->Parent()).LocalRect();
  rectangle.SetAnchors(Anchors::At(Alignment::BottomLeft));
  rectangle.SetPivot({});
  rectangle.SetSizeDelta(wanted.Size());
  // In a room from 0 to 100, a list 40 wide that is wanted at 80 lands at 60. The upper bound is
  // applied last, so a list too large for the room sticks out at the low end.
  rectangle.SetAnchoredPosition(glm::min(glm::max(wanted.Min(), room.Min()), room.Max() - wanted.Size()) - room.Min());
}

}  // namespace

void Dropdown::Fields(FieldVisitor& f) {
  Selectable::Fields(f);
  f("options", options);
  f("value", value);
  f("caption", caption);
  f("list", list);
  f("onValueChanged", onValueChanged.calls);
}

void Dropdown::SetOptions(std::vector<std::string> texts) {
  // The rows of an open list carry indices into the old options, so they must go first.
  Close();
  options = std::move(texts);
  SetValueWithoutNotify(0);
}

void Dropdown::SetValue(int index) {
  const int before = value;
  SetValueWithoutNotify(index);
  if (value != before) onValueChanged(value);
}

void Dropdown::SetValueWithoutNotify(int index) {
  // With three options, 7 becomes 2 and -1 becomes 0. With none the upper bound is -1, and the
  // outer max still gives 0, so the caption has to test for empty options itself.
  value = std::max(std::min(index, static_cast<int>(options.size()) - 1), 0);
  if (caption) caption->SetText(options.empty() ? "" : options[value]);
}

void Dropdown::OnPointerClick(const PointerEvent&) {
  if (AcceptsClick()) Open();
}

void Dropdown::OnDisable() {
  Close();
  Selectable::OnDisable();
}

void Dropdown::Open() {
  if (openList || options.empty() || !IsUsable()) return;
  const SceneObject& original = *list->object;
  const Ref<SceneObject> shield = MakeShield();
  const Rect place = list->BoundsIn(*shield);
  openList = Instantiate(original, shield)->Get<RectTransform>();
  // AddRows measures the frame around the rows, so the copy needs its full size before that.
  PlaceWithinParent(*openList, place);
  openList->object->SetActive(true);

  const float height = std::min(AddRows(), place.height);
  // Shrinks from below and keeps the top edge: a place from 100 to 300 whose rows need 120 starts
  // at 180.
  PlaceWithinParent(*openList, {place.x, place.Max().y - height, place.width, height});
  ScrollToChosen();
}

// As far as the list scrolls, the chosen row begins in its middle.
void Dropdown::ScrollToChosen() const {
  const Ref<ScrollView> scroll = openList->object->GetInChildren<ScrollView>();
  if (!scroll || scroll->Range(1) == 0) return;
  // With ten rows in a length of 500 and a viewport of 200, row 6 begins at 300, which gives an
  // offset of 200. Over a range of 300 that is 0.67, turned round to a position of 0.33.
  const double offset = scroll->ContentLength(1) * value / double(options.size()) - scroll->ViewportLength(1) / 2;
  scroll->SetNormalizedPosition(1, 1 - std::clamp(float(offset / scroll->Range(1)), 0.0f, 1.0f));
}

void Dropdown::Close() {
  if (!openList) return;
  const Ref<SceneObject> shield = std::exchange(openList, nullptr)->object->Parent();
  Destroy(shield);
}

Ref<SceneObject> Dropdown::MakeShield() {
  const Ref<SceneObject> shield = SceneObject::Create("Dropdown shield", object->GetInParents<Canvas>()->Root().object);
  shield->Add<LayoutElement>()->SetIgnoreLayout(true);
  shield->Add<Canvas>()->SetSortOrder(SortOrderAt(object));
  shield->Add<HitArea>();
  shield->Add<Button>()->onClick.Add(this, &Dropdown::Close);
  return shield;
}

float Dropdown::AddRows() {
  SceneObject& original = *openList->object->GetInChildren<Toggle>(Inactive::Include)->object;
  SceneObject& content = *original.Parent();
  // The template must not take up a row itself. Its copies start inactive too, so each is switched
  // on.
  original.SetActive(false);
  for (int index = 0; index < std::ssize(options); ++index) {
    const Ref<SceneObject> row = Instantiate(original, &content);
    row->SetActive(true);
    row->GetInChildren<Text>()->SetText(options[index]);
    const Ref<Toggle> toggle = row->Get<Toggle>();
    toggle->SetIsOnWithoutNotify(index == value);
    // The bool is ignored: a tap that switches the chosen row off still closes the list, and
    // SetValue then sees no change.
    toggle->onValueChanged.Add(this, [this, index](bool) { Choose(index); });
  }
  Layout::RebuildNow(content);
  const float frame = openList->Size().y - RectTransform::Of(*content.Parent()).Size().y;
  return Layout::MeasureContent(content, 1).preferred + std::max(frame, 0.0f);
}

void Dropdown::Choose(int index) {
  Close();
  SetValue(index);
}

}  // namespace Qel
