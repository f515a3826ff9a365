/*
 * Turns baked path meshes into assets, and scenes into baked path meshes. Baking serialises what
 * the layer builder finds under a root object. Decoding reads those bytes back and builds a tile
 * from each patch, so that the asset carries both.
 */
#include "engine/navigation/PathMesh.h"

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "engine/navigation/detail/LayerBuilder.h"
#include "engine/navigation/detail/Tiles.h"

namespace Qel {
namespace {

AssetDraft DecodeDraft(const AssetData& data) {
  // The capture decodes as soon as the draft is made, so bad bytes throw here, and `finish` merely
  // wraps the result in an asset.
  return {
      .finish = [meshLayers = PathMesh::Decode(data.bytes)](const auto&) { return MakeAsset<PathMesh>(meshLayers); }};
}

const AssetReader reader(".paths", &DecodeDraft);
const Registered<PathSurface> registered;

}  // namespace

void PathMeshSettings::Fields(FieldVisitor& f) {
  f("layers", layers);
  f("radius", radius);
  f("height", height);
  f("stepHeight", stepHeight);
  f("steepestSlope", steepestSlope);
}

Bytes BakePathMesh(const SceneObject& root, const PathMeshSettings& settings) {
  return Detail::BuildNavMeshLayers(root, settings).Write();
}

std::shared_ptr<const Detail::NavMeshLayers> PathMesh::Decode(ByteView bytes) {
  auto meshLayers = std::make_shared<Detail::NavMeshLayers>(Detail::NavMeshLayers::Read(bytes));
  // Keeps `plainTiles` parallel to `patches`: the tile at an index belongs to the patch at that
  // index.
  for (const Detail::Patch& patch : meshLayers->patches)
    meshLayers->plainTiles.push_back(Detail::BuildTile(*meshLayers, patch, {}));
  return meshLayers;
}

void PathSurface::Fields(FieldVisitor& f) { f("mesh", mesh); }

}  // namespace Qel
