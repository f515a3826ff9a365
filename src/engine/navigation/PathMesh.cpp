#include "engine/navigation/PathMesh.h"

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "engine/navigation/detail/Surveyor.h"
#include "engine/navigation/detail/Tiles.h"

namespace Qel {
namespace {

AssetDraft DecodeDraft(const AssetData& data) {
  return {.finish = [survey = PathMesh::Decode(data.bytes)](const auto&) { return MakeAsset<PathMesh>(survey); }};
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
  return Detail::SurveyColliders(root, settings).Write();
}

std::shared_ptr<const Detail::Survey> PathMesh::Decode(ByteView bytes) {
  auto survey = std::make_shared<Detail::Survey>(Detail::Survey::Read(bytes));
  for (const Detail::Patch& patch : survey->patches)
    survey->plainTiles.push_back(Detail::BuildTile(*survey, patch, {}));
  return survey;
}

void PathSurface::Fields(FieldVisitor& f) { f("mesh", mesh); }

}  // namespace Qel
