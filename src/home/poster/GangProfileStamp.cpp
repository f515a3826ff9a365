/*
 * Draws one sticker and keeps its id, kind, rotation and scale, which the editor reads back when
 * it saves.
 */
#include "home/poster/GangProfileStamp.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "proto/tables/ProfileStamp.pb.h"

namespace Qel {
namespace {

const Registered<GangProfileStamp> registered;

}  // namespace

void GangProfileStamp::Fields(FieldVisitor& f) {
  f("StampImage", StampImage.image);
  f("SelectFrameImage", SelectFrameImage);
}

void GangProfileStamp::SetupAsStamp(int stampId) {
  const auto* stamp = ProfileStampCatalog::I()->FindById(stampId);
  StampImage.Load(stamp ? ProfileStampExt::ImageFilePath(*stamp) : "");
  id = stampId;
  isStamp = true;
}

void GangProfileStamp::SetupAsIcon(int iconId) {
  const auto* icon = ProfileIconCatalog::I()->FindById(iconId);
  StampImage.Load(icon ? ProfileIconExt::ImagePath(*icon) : "");
  id = iconId;
  isStamp = false;
}

void GangProfileStamp::SetRotation(float degrees) {
  rotation = degrees;
  // The degrees are also kept as given, so Rotation returns 370 after 370 was set, not 10.
  object->SetLocalRotation(FromEuler({0, 0, degrees}));
}

void GangProfileStamp::SetScale(float newScale) {
  scale = std::clamp(newScale, 1.0f, 5.0f);
  // Always starts from the sticker's own size, which stays the same, so scales don't multiply: at
  // 200 wide, scale 2 gives 400 and then 3 gives 600. The picture therefore needs an object of its
  // own.
  Picture().SetSize(Rectangle().Size() * scale);  // sharper than an object that is scaled
}

// Tests the picture, so an enlarged sticker can be touched over its whole area.
bool GangProfileStamp::Covers(Vec2 screenPoint) const { return Picture().ContainsScreenPoint(screenPoint); }

RectTransform& GangProfileStamp::Picture() const { return RectTransform::Of(*StampImage.image->object); }

}  // namespace Qel
