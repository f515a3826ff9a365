/*
 * Plays animation clips and timelines that are filled with the fuzzer's bytes. For each input,
 * every player is combined with every clip, the marks are replaced, and what can be parsed becomes
 * an object in the scene. All of these objects then run together for a few frames before the
 * engine is shut down, so that no object is carried over to the next input.
 */
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/scene/Template.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {
namespace {

// The fuzzer would hardly find its way through the keywords, so its bytes are put where the readers are.
constexpr std::string_view Clips[] = {
    R"({"tracks": {".": {"rotation": [[$]], "active": [[$]], "Animator.speed": {"frames": [$]}}}})",
    R"({"tracks": {"$": {"scale": [[0, 1]]}, ".": {"Animator.$": [[0, 1]], "$": [[0, true]]}}})",
    R"({"loop": true, "length": $, "rootMotion": [[0, 0], [1, $]], "events": [{"time": $, "function": "Stop"}]})",
    R"({"frameRate": $, "tracks": {".": {"position": {"frames": [1, 2]}}}})",
};
// CLIP stands for one of the texts above. Three players with four clips give up to twelve objects
// for each input.
constexpr std::string_view Players[] = {
    R"("Animator": {"controller": {"layers": [{"states": [{"name": "a", "clip": CLIP}]}]}})",
    R"("PlayableDirector": {"wrapMode": "Loop", "timeline": {"tracks": [{"type": "AnimationTrack", "clips": [
        {"clip": CLIP}, {"clip": CLIP, "start": $, "speed": $, "clipIn": $}]}]}})",
    R"("Animator": {"controller": {"floats": {"a": $}, "layers": [{"weight": $, "states": [{"name": "a", "speed": $,
        "blendBy": ["a", "a"], "children": [{"at": [0, $], "clip": CLIP}, {"at": [$, 1]}, {"at": [2, 0]}]}],
        "anyState": [{"to": "a", "when": ["a $"], "offset": $, "duration": $}]}]}})",
};

// Goes on behind the inserted text and never searches that, so bytes that contain the mark
// themselves cannot make it run for ever.
std::string Replaced(std::string_view text, std::string_view mark, std::string_view by) {
  const size_t at = text.find(mark);
  if (at == std::string_view::npos) return std::string(text);
  return fmt::format("{}{}{}", text.substr(0, at), by, Replaced(text.substr(at + mark.size()), mark, by));
}

}  // namespace
}  // namespace Qel

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  Log::SetThreshold(Log::Level::Nothing);
  for (const std::string_view player : Players) {
    for (const std::string_view clip : Clips) {
      // The clip has to go in first, because it brings further $ marks with it.
      const std::string components = Replaced(Replaced(player, "CLIP", clip), "$", AsText({data, size}));
      try {
        // The bytes may break the syntax at any place, so a JsonError is an expected outcome. Any
        // other exception ends the run.
        const Json json = Json::Parse(R"({"components": {)" + components + "}}");
        Instantiate(Template::FromJson(json, "Fuzz", [](std::string_view) { return nullptr; }));
      } catch (const JsonError&) {
      }
    }
  }
  for (int frame = 0; frame < 3; ++frame) Frame::Run(0.1);
  Frame::Shutdown();
  return 0;
}
