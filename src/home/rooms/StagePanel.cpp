/*
 * Shows one stage by looking up its id in StageDataCatalog and passing on its picture path, name
 * and caption.
 */
#include "home/rooms/StagePanel.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "proto/tables/StageData.pb.h"

namespace Qel {
namespace {

const Registered<StagePanel> registered;

}  // namespace

void StagePanel::Fields(FieldVisitor& f) {
  f("stageImage", stageImage.image);
  f("stageNameText", stageNameText);
  f("stageDescText", stageDescText);
}

void StagePanel::Setup(int32_t stageId) {
  // The lookup comes first, so an unknown id throws before the picture or a text has changed.
  const ::StageData::Item& stage = StageDataCatalog::I()->GetById(stageId);
  stageImage.Load(StageDataExt::ImagePath(stage));
  stageNameText->SetText(StageDataExt::Name(stage));
  stageDescText->SetText(StageDataExt::Caption(stage));
}

}  // namespace Qel
