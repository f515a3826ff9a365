// How an InputField shows its text, caret, selection and composition.

#include "engine/frame/Time.h"
#include "engine/text/Unicode.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

// Serves as the width of the caret and as the height of the line under a composition.
constexpr float LineThickness = 3;
constexpr double BlinkSeconds = 1;
constexpr Color SelectionColor = Color::Hex(0x3D9BFF, 0.4f);

size_t NearestPlace(const std::vector<Rect>& places, Vec2 point) {
  const auto distance = [point](const Rect& place) {
    // Pairs compare their first part first, so the nearest line wins, and only within it the
    // nearest left edge, where a caret would stand.
    return std::pair(std::abs(place.Center().y - point.y), std::abs(place.x - point.x));
  };
  return std::ranges::min_element(places, {}, distance) - places.begin();
}

}  // namespace

// Coloured rectangles over a text that is being edited. The field creates this object only while editing.
class EditMarks final : public Graphic {
 public:
  using Marks = std::vector<std::pair<Rect, Color>>;
  void Show(const Marks& newMarks) { Restyle(marks, newMarks); }

 private:
  Texture* BuildMesh(UiMesh& mesh, float) override {
    for (const auto& [rect, markColor] : marks) mesh.AddQuad(rect, markColor);
    return nullptr;
  }

  Marks marks;
};

void InputField::ShowText() {
  // The composition is mixed in for display only: "ab" with the caret at 1 and "xy" being composed
  // shows "axyb", while `text` stays "ab".
  std::u32string shown = Characters().insert(caret, composition);
  // One dot for each character keeps the caret's index valid.
  if (content == Content::Password) std::ranges::fill(shown, U'●');
  if (textComponent) textComponent->SetText(Unicode::Encode(shown));
  if (placeholder) placeholder->SetEnabled(shown.empty());
}

void InputField::ShowMarks() {
  if (!textComponent) return;
  if (!isEditing) {
    if (marks) Destroy(std::exchange(marks, nullptr)->object);
    return SlideTo({});
  }
  if (!marks) {
    marks = SceneObject::Create("Marks", textComponent->object)->Add<EditMarks>();
    marks->raycastTarget = false;
    // The marks are drawn at places given in the text's own coordinates, so both need the same
    // pivot.
    marks->Rectangle().SetPivot(textComponent->Rectangle().Pivot());
  }

  const std::vector<Rect> places = textComponent->CaretPlaces();
  const Color ink = textComponent->GetColor();
  const bool isComposing = !composition.empty();
  // The loop reads the place after `i`, so `end` may be the last place at most; there must be at
  // least one place. With the caret at 2 and three characters composed, places 2 to 4 are
  // underlined and the caret stands at 5.
  const size_t end = std::min(isComposing ? caret + composition.size() : SelectionEnd(), places.size() - 1);
  EditMarks::Marks shown;
  for (size_t i = isComposing ? caret : SelectionStart(); i < end; ++i) {
    // If the next place is on another line, the difference in x says nothing about the width, and
    // the font size stands in.
    const float width = places[i + 1].y == places[i].y ? places[i + 1].x - places[i].x : textComponent->FontSize();
    shown.emplace_back(Rect{places[i].x, places[i].y, width, isComposing ? LineThickness : places[i].height},
                       isComposing ? ink : SelectionColor);
  }
  Rect caretPlace = places[isComposing ? end : std::min(caret, end)];
  caretPlace.width = LineThickness;
  // The caret shows for the first half of each period since it last moved: at 0.3 seconds it is
  // visible, at 0.7 hidden. Moving it therefore makes it visible at once.
  if (std::fmod(Time::Real() - caretMovedAt, BlinkSeconds) < BlinkSeconds / 2) shown.emplace_back(caretPlace, ink);
  marks->Show(shown);
  SlideTo(caretPlace);
}

// Scrolls as little as needed to show `caretPlace`. An empty rectangle scrolls back to the start.
void InputField::SlideTo(const Rect& caretPlace) {
  RectTransform& rectangle = textComponent->Rectangle();
  const Rect window = rectangle.LocalRect();
  // With a window from 0 to 100 and a caret from 130 to 133, a slide of 0 becomes -33. A caret at
  // 50 then leaves it at -33, and one at 20 raises it to -20.
  Vec2 wanted = glm::min(glm::max(slide, window.Min() - caretPlace.Min()), window.Max() - caretPlace.Max());
  if (!multiLine) wanted.y = 0;
  if (caretPlace == Rect() || textComponent->PreferredWidth() + LineThickness < window.width) wanted.x = 0;
  if (caretPlace == Rect() || textComponent->PreferredHeight() < window.height) wanted.y = 0;
  // Moves by the difference between the slides, so the position that the text had without a slide
  // is kept.
  if (wanted != slide)
    rectangle.SetAnchoredPosition(rectangle.AnchoredPosition() + wanted - std::exchange(slide, wanted));
}

size_t InputField::IndexAt(Vec2 screenPoint) const {
  const std::optional<Vec2> point = textComponent->Rectangle().ScreenToLocal(screenPoint);
  // While composing, the shown text holds characters that `text` lacks, so a place would not be a
  // valid index and the caret stays.
  return point && composition.empty() ? NearestPlace(textComponent->CaretPlaces(), *point) : caret;
}

size_t InputField::IndexInNextLine(int linesDown) const {
  const std::vector<Rect> places = textComponent->CaretPlaces();
  const Rect here = places.at(caret);
  // The y axis points up, so going down subtracts. Beyond the first or last line, the nearest line
  // is still the current one and the caret stays put.
  return NearestPlace(places, here.Center() - Vec2(0, linesDown * here.height));
}

}  // namespace Qel
