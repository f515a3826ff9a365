/*
 * Puts arbitrary bytes into JSON frames that lead them to different readers, builds the scene tree
 * from whatever parses and writes it back as JSON. JsonError is an expected outcome; another
 * exception or a crash ends the run.
 */
#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

struct C : Component {
  void Fields(FieldVisitor& f) override {
    f("r", references);
    f("c", curve);
    f("g", gradient);
    f("m", mask);
  }

  std::vector<Ref<C>> references;
  Curve curve;
  Gradient gradient;
  LayerMask mask;
};

const Registered<C> registered;

// The fuzzer would hardly find its way through the keywords, so its bytes are put where the readers are.
constexpr std::string_view Frames[] = {
    "{}",
    R"({{"children": [{{"name": "a", "components": {{"C": {{{}}}}}}}]}})",
    R"({{"components": {{"C": {{"r": ["{}"]}}}}}})",
    R"({{"components": {{"C": {{"c": [{0}], "g": [{0}], "m": [{0}]}}}}}})",
};

}  // namespace
}  // namespace Qel

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  Log::SetThreshold(Log::Level::Nothing);
  for (const std::string_view frame : Frames) {
    try {
      // The bytes are an argument of the format, so braces in them stay text, while the doubled
      // braces of a frame become single.
      const Json json = Json::Parse(fmt::format(fmt::runtime(frame), AsText({data, size})));
      TreeToJson(*Instantiate(Template::FromJson(json, "Fuzz", [](std::string_view) { return nullptr; })));
    } catch (const JsonError&) {
    }
  }
  Frame::Shutdown();
  return 0;
}
