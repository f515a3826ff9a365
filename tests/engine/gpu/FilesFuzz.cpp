/*
 * Feeds the fuzzer's bytes, bare and inside prepared beginnings, to the mesh and shader parsers,
 * and makes an asset of what parses. A std::runtime_error counts as a proper refusal, while other
 * exceptions and crashes end the run as a finding.
 */
#include "engine/frame/Frame.h"
#include "engine/gpu/Mesh.h"
#include "engine/gpu/Shader.h"

namespace Qel {
namespace {

// The fuzzer would hardly find its way through the keywords, so its bytes are put behind them too.
constexpr std::string_view MeshFrames[] = {"{}", "bone a 0 0 0\nw {}\nv 0 0 0\nv 0 1 0\nv 1 0 0\nf",
                                           "v 0 0 0\nv 0 1 0\nv 1 0 0 0 0\nf {}",
                                           "v 0 0 0\nv 0 1 0\nv 1 0 0\nf\nsubmesh\nshape a\nd {}"};
constexpr std::string_view ShaderFrames[] = {"{}", "#property vec4 {}", "#queue Opaque {}",
                                             "#pass\n#vertex\na\n#fragment\nuniform float {}"};

void TryEach(std::span<const std::string_view> frames, std::string_view text, void (*read)(std::string_view)) {
  for (const std::string_view frame : frames) {
    try {
      // Only the frame is read as a format string. Braces in the fuzzer's text are inserted as
      // they are and can't make the formatting fail.
      read(fmt::format(fmt::runtime(frame), text));
    } catch (const std::runtime_error&) {
    }
  }
}

}  // namespace
}  // namespace Qel

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  const std::string_view text = AsText({data, size});
  TryEach(MeshFrames, text, [](std::string_view file) { MakeAsset<Mesh>(MeshData::Parse(file))->Stream(); });
  TryEach(ShaderFrames, text, [](std::string_view file) { MakeAsset<Shader>(ShaderSource::Parse(file)); });
  // One process takes many inputs in a row, so each ends with a shutdown instead of leaving its
  // engine to the next.
  Frame::Shutdown();
  return 0;
}
