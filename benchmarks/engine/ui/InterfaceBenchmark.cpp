/*
 * Measures whole frames of user interface: one at rest, one with a changing text, one with a
 * fading button and one with a scrolling list. Each benchmark builds its scene from JSON and gives
 * RunFrames a function that makes the change before each frame. Draw calls and uploaded bytes are
 * reported beside the time, which shows how much a small change causes to be sent again.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "engine/scene/Template.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/VirtualList.h"

namespace Qel {
namespace {

constexpr double FrameSeconds = 1.0 / 60;

Ref<SceneObject> Make(std::string_view json, Ref<SceneObject> parent = nullptr) {
  return Instantiate(Template::FromJson(Json::Parse(json), "Benchmark", {}), parent);
}

// 1,000 outlined buttons with a caption each, in rows that are laid out.
Ref<SceneObject> Make2000Elements() {
  const auto canvas =
      Make(R"({"components": {"Canvas": {}, "CanvasScaler": {}, "VerticalLayoutGroup": {"equal": true}}})");
  // 50 rows of 20 buttons give 1,000, and the Text under each makes 2,000; the canvas and the rows
  // come on top.
  for (int row = 0; row < 50; ++row) {
    const auto line = Make(R"({"components": {"HorizontalLayoutGroup": {"equal": true}}})", canvas);
    for (int column = 0; column < 20; ++column) {
      Make(R"({"components": {"Shape": {"radius": 8, "outline": {}}, "Button": {}, "HorizontalLayoutGroup": {}},
               "children": [{"components": {"Text": {"text": "出撃", "size": 18}}}]})",
           line);
    }
  }
  return canvas;
}

// Whole frames, on a device that only counts.
void RunFrames(benchmark::State& state, const std::function<void(int)>& change) {
  auto owned = std::make_unique<CountingDevice>();
  // Moving the unique_ptr leaves the device where it is, so this reference holds while Gpu owns
  // it. It is last read before Frame::Shutdown.
  CountingDevice& device = *owned;
  Gpu::I()->SetDevice(std::move(owned));
  Frame::Run(FrameSeconds);
  // The first frame has the whole interface to build and upload; clearing the counts leaves only
  // what the loop causes.
  device.drawCalls = device.uploadedBytes = 0;
  {
    const AllocationCounter allocations(state);
    for (int frame = 0; auto _ : state) {
      change(frame++);
      Frame::Run(FrameSeconds);
    }
  }
  // kAvgIterations divides by the number of passes: 5,000 calls in 100 passes are shown as 50.
  state.counters["drawCalls"] = {static_cast<double>(device.drawCalls), benchmark::Counter::kAvgIterations};
  state.counters["uploadedBytes"] = {static_cast<double>(device.uploadedBytes), benchmark::Counter::kAvgIterations};
  Frame::Shutdown();
}

void Still2000Elements(benchmark::State& state) {
  Make2000Elements();
  // With nothing changing, this is the floor for the two benchmarks below that use the same
  // elements.
  RunFrames(state, [](int) {});
}
BENCHMARK(Still2000Elements)->Unit(benchmark::kMillisecond);

void OneTextChangingAmong2000(benchmark::State& state) {
  const Ref<Text> text = Make2000Elements()->GetInChildren<Text>();
  // The number differs from the one before in every frame but stays within three digits.
  RunFrames(state, [text](int frame) { text->SetText(std::to_string(frame % 1000)); });
}
BENCHMARK(OneTextChangingAmong2000)->Unit(benchmark::kMillisecond);

void OneButtonFadingAmong2000(benchmark::State& state) {
  // The first button of the first row; its caption is a child and so comes under the group too.
  const Ref<CanvasGroup> group = Make2000Elements()->Child(0)->Child(0)->Add<CanvasGroup>();
  // Alpha climbs from 0.50 to 0.99 in steps of 0.01 and starts over, so it changes in every frame
  // and never reaches 1. Frame 73 gives 0.73.
  RunFrames(state, [group](int frame) { group->SetAlpha(0.5f + frame % 50 / 100.0f); });
}
BENCHMARK(OneButtonFadingAmong2000)->Unit(benchmark::kMillisecond);

void Scrolling100000Rows(benchmark::State& state) {
  const Ref<VirtualList> list =
      Make(R"({"components": {"Canvas": {}, "CanvasScaler": {}, "Mask": {}, "VirtualList": {"rows": ["Row"]}},
    "children": [{"name": "Row", "components": {"RectTransform": {"size": [0, 100]}, "Shape": {"radius": 12, "outline": {}}},
                  "children": [{"components": {"Text": {"outline": {}}}}]}]})")
          ->Get<VirtualList>();
  // Added before ResetItems, so that the handler is in place for the first rows to be filled.
  list->onUpdateRow.Add(list.Get(), [](RowHolder& row) {
    row.root->object->GetInChildren<Text>()->SetText(fmt::format("{}位 真夜中のカラス", row.itemIndex));
  });
  list->ResetItems(100'000);
  // Moves on a third of a row each frame: frame 7 asks for row 2 and a third. After 300,000 frames
  // it is back at the top.
  RunFrames(state, [list](int frame) { list->ScrollTo(frame / 3 % 100'000, 0, frame % 3 / 3.0f); });
}
BENCHMARK(Scrolling100000Rows)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
