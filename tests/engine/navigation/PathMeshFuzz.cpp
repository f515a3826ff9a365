#include "engine/base/Log.h"
#include "engine/navigation/PathMesh.h"
#include "engine/navigation/detail/Search.h"

namespace Qel::Detail {
namespace {

constexpr uint8_t ToAllSides = 0x0f;

// A level floor, whose rim leads on to the patches beside it.
Patch Floor(int x) {
  Patch patch{.x = x};
  patch.heights.fill(0);
  patch.ground.fill(Level);
  for (int cell = 0; cell < TileCells * TileCells; ++cell) {
    const int column = cell % TileCells, row = cell / TileCells;
    const int rim = (column == 0) | (row == TileCells - 1) << 1 | (column == TileCells - 1) << 2 | (row == 0) << 3;
    patch.connections[cell] = static_cast<uint8_t>((ToAllSides & ~rim) | rim << 4);
  }
  return patch;
}

// The fuzzer would not get through the compression, so its bytes damage a sound file: every five a row of cells.
Bytes DamagedFile(ByteView damage) {
  constexpr uint8_t Kinds[] = {NoGround, Slope, Level};
  NavMeshLayers meshLayers{.header = {0, 0, 0.3f, 1.7f, 0.4f}, .patches = {Floor(0), Floor(1)}};
  Patch& patch = meshLayers.patches[0];
  for (; damage.size() >= 5; damage = damage.subspan(5)) {
    const size_t first = damage[0] % TileCells + damage[1] % TileCells * TileCells;
    for (size_t cell = first; cell < std::min<size_t>(first + damage[2], patch.ground.size()); ++cell) {
      if (damage[3] % 3 == 0) patch.heights[cell] = damage[4];
      if (damage[3] % 3 == 1) patch.ground[cell] = Kinds[damage[4] % std::size(Kinds)];
      if (damage[3] % 3 == 2) patch.connections[cell] &= damage[4];
    }
  }
  return meshLayers.Write();
}

}  // namespace
}  // namespace Qel::Detail

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  using namespace Qel::Detail;
  Log::SetThreshold(Log::Level::Nothing);
  constexpr Navigation::SearchLimits Limits;
  Search search(std::make_shared<Terrain>(PathMesh::Decode(DamagedFile({data, size}))), Limits.nodeCapacity);
  search.Start({1, 0, 1}, {20, 0, 11}, Limits);
  while (!search.IsDone()) search.Advance();
  return 0;
}
