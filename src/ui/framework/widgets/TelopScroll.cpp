/*
 * Runs a text through its window at a position worked out anew each frame from one clock, `time`.
 * Reset puts that clock at zero, and FrameStep wraps and advances it.
 */
#include "ui/framework/widgets/TelopScroll.h"

#include <cmath>

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/Text.h"
#include "online/net/ServerDateTime.h"

namespace Qel {
namespace {

// Shows the server's time in the text on its object.
class UIClock final : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("timeFormat", timeFormat); }
  void FrameStep() override { object->Get<Text>()->SetText(FormatDateTime(ServerDateTime::I()->Now(), timeFormat)); }

 private:
  std::string timeFormat = "HH:mm";
};

const Registered<TelopScroll, UIClock> registered;

}  // namespace

void TelopScroll::Fields(FieldVisitor& f) {
  f("telopText", telopText);
  f("speed", speed);
  f("rest", rest);
  f("enableScroll", enableScroll);
}

void TelopScroll::SetText(const std::string& words) {
  telopText->SetText(words);
  Reset();
}

void TelopScroll::Reset() { time = 0; }

void TelopScroll::FrameStep() {
  const float window = Rectangle().Size().x;
  const float width = telopText->PreferredWidth();
  // At time 0 the text stands still at x = 0.
  if (!enableScroll || width <= window) Reset();

  // It leaves to the left, comes back from the right, and rests again.
  time = std::fmod(time, rest + (width + window) / speed);
  // With width 300, window 200, speed 120 and rest 1.5, a cycle takes 1.5 + 500 / 120, about 5.67
  // seconds.
  const float way = std::max(time - rest, 0.0f) * speed;
  RectTransform& place = telopText->Rectangle();
  // In that example x falls from 0 to -300, jumps to 200, the right edge, and reaches 0 when way
  // is 500.
  place.SetAnchoredPosition({way <= width ? -way : width + window - way, place.AnchoredPosition().y});
  time += Time::Delta();
}

}  // namespace Qel
