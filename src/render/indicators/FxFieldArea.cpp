/*
 * Shows the indicator for an area: a circle, fan, sphere, square or line, with a marker and a
 * collision box. Three resource sets hold the same parts, and the shape calls act on the set that
 * is current, so choose the set before showing a shape. The Set calls for shapes switch one on and
 * size it, while the Update calls adjust it without switching it on. Whether the whole object is
 * active is decided separately, by three groups of disable flags.
 */
#include "render/indicators/FxFieldArea.h"

#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Colliders.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {
namespace {

constexpr float ProjectorMargin = 1.1f;  // the projected picture has room around its ring
constexpr float ProjectorDepth = 4;
constexpr float FullCircle = 360;

const Registered<FxFieldArea, FxFieldAreaResource> registered;

// Without an account manager the answer is false, and circles use the plain image. The setting is
// read on every call, so a change takes effect at the next SetCircle.
bool UsesProjectedIndicator() {
  const Ref<AccountManager> account = AccountManager::I();
  return account && account->config.quality.CurrentSetting().useProjectIndicator;
}

// The scale sizes the object and _Size tells the shader the same numbers, so the two must change
// together.
void SetImageSize(Renderer& image, const Vec2& size) {
  image.object->SetLocalScale(Vec3(size, 1));
  image.properties.Set("_Size", size);
}

}  // namespace

void FxFieldAreaResource::Fields(FieldVisitor& f) {
  f("imageFieldAreaCircleOrFan", imageFieldAreaCircleOrFan);
  f("imageFieldAreaSquare", imageFieldAreaSquare);
  f("projectorCube", projectorCube);
  f("sphere", sphere);
  f("sphereRenderer", sphereRenderer);
  f("line", line);
  f("lineEnd", lineEnd);
  f("imageMarker", imageMarker);
}

void FxFieldArea::Fields(FieldVisitor& f) {
  f("markerCollision", markerCollision);
  f("defaultType", defaultType);
  f("custom05Type", custom05Type);
  f("custom08Type", custom08Type);
}

void FxFieldArea::SetEnable(bool enable, UI::DisableFlag reason, Category category) {
  if (category == Category::GangAction) UI::Set(disableFlagGA, reason, !enable);
  if (category == Category::GangSkill) UI::Set(disableFlagGS, reason, !enable);
  if (category == Category::BulletSkill) UI::Set(disableFlagBS, reason, !enable);
  // The object is hidden only while all three categories have at least one reason. If GangAction
  // has two reasons and GangSkill has none, it stays active. A category is free again only when
  // each of its reasons has been lifted.
  object->SetActive(!(UI::Any(disableFlagGA) && UI::Any(disableFlagGS) && UI::Any(disableFlagBS)));
}

FxFieldAreaResource& FxFieldArea::CurResourceType() const {
  if (resource == ResourceType::Custom05) return *custom05Type;
  return resource == ResourceType::Custom08 ? *custom08Type : *defaultType;
}

void FxFieldArea::SetResourceType(ResourceType type) {
  resource = type;
  // Sets are compared by identity, so one set that serves two types stays active for both. The
  // shapes of the set that is left are not reset.
  for (const Ref<FxFieldAreaResource>& set : {defaultType, custom05Type, custom08Type}) {
    set->object->SetActive(set.Get() == &CurResourceType());
  }
}

// The line and the marker are not touched here. ResetParameter switches the line off itself, even
// when it hides nothing else.
void FxFieldArea::HideShapes() {
  const FxFieldAreaResource& set = CurResourceType();
  set.imageFieldAreaCircleOrFan->object->SetActive(false);
  set.projectorCube->SetActive(false);
  set.imageFieldAreaSquare->object->SetActive(false);
  set.sphere->SetActive(false);
}

void FxFieldArea::HideAll() {
  HideShapes();
  SetEnableMarkerCollision(false);
}

void FxFieldArea::ResetParameter(bool hide) {
  SetLocalPosition(HomePosition);
  DisableLine();
  if (hide) HideAll();
}

void FxFieldArea::SetCircle(float radius, bool turnOffOthers) {
  const FxFieldAreaResource& set = CurResourceType();
  // Hiding comes first, as it would otherwise switch off the shape that is shown below.
  if (turnOffOthers) HideShapes();
  object->SetRotation({});
  set.projectorCube->SetActive(UsesProjectedIndicator());
  set.imageFieldAreaCircleOrFan->object->SetActive(!UsesProjectedIndicator());
  // Circle and fan share one image. A full turn sets _Fill to 1, where the last fan may have left
  // a smaller part.
  UpdateFan(radius, FullCircle);
  UpdateCircleRadius(radius);
  DisableLine();
}

void FxFieldArea::UpdateCircleRadius(float radius) {
  const FxFieldAreaResource& set = CurResourceType();
  SetImageSize(*set.imageFieldAreaCircleOrFan, Vec2(2 * radius));
  // Both forms are resized, whichever is shown. A radius of 5 makes the image 10 wide and the
  // projector 11 wide and 4 deep.
  set.projectorCube->SetLocalScale(Vec3(Vec2(2 * radius * ProjectorMargin), ProjectorDepth));
}

void FxFieldArea::UpdateCircleRotation(const Quat& rotation) {
  if (!UsesProjectedIndicator()) object->SetRotation(rotation);
}

void FxFieldArea::SetFan(float range, float degree, bool turnOffOthers) {
  const FxFieldAreaResource& set = CurResourceType();
  if (turnOffOthers) HideShapes();
  // The fan is drawn by the image even where circles are projected, so the projector goes off even
  // if the other shapes may stay.
  set.projectorCube->SetActive(false);
  set.imageFieldAreaCircleOrFan->object->SetActive(true);
  UpdateFan(range, degree);
  DisableLine();
}

// The shader opens the fan evenly to both sides of the forward axis.
void FxFieldArea::UpdateFan(float range, float degree) {
  Renderer& image = *CurResourceType().imageFieldAreaCircleOrFan;
  SetImageSize(image, Vec2(2 * range));
  // 90 degrees fill 0.25. Anything above 360 counts as a full circle, and a negative angle as
  // none.
  image.properties.Set("_Fill", Clamp01(degree / FullCircle));
}

void FxFieldArea::SetSphere(float radius, bool turnOffOthers) {
  if (turnOffOthers) HideShapes();
  CurResourceType().sphere->SetActive(true);
  CurResourceType().sphere->SetLocalScale(Vec3(2 * radius));
  DisableLine();
}

void FxFieldArea::SetSphereColor(const Color& color) {
  CurResourceType().sphereRenderer->properties.Set("_TintColor", color);
}

void FxFieldArea::SetSquare(float range, float width, bool turnOffOthers) {
  if (turnOffOthers) HideShapes();
  CurResourceType().imageFieldAreaSquare->object->SetActive(true);
  UpdateSquare(range, width);
}

void FxFieldArea::UpdateSquare(float range, float width) {
  Renderer& image = *CurResourceType().imageFieldAreaSquare;
  SetImageSize(image, {width, range});
  // The image is moved forward by half its length so that it starts at the origin: a range of 8
  // puts the centre at 4 and covers 0 to 8.
  image.object->SetLocalPosition(Axis::Forward * (range / 2));
}

void FxFieldArea::DisableLine() {
  const FxFieldAreaResource& set = CurResourceType();
  isLineEnable = false;
  set.line->SetEnabled(false);
  // The points are dropped too, so that an old path cannot show when the line is enabled again.
  set.line->points.clear();
  set.lineEnd->SetActive(false);
}

void FxFieldArea::SetLineWidth(float width) { CurResourceType().line->widthMultiplier = width; }

void FxFieldArea::ApplyLine(std::span<const Vec3> positions) {
  // An empty list leaves the line as it was, and the check also protects the call to back() below.
  if (!isLineEnable || positions.empty()) return;
  const FxFieldAreaResource& set = CurResourceType();
  set.line->SetEnabled(true);
  set.line->points.assign(positions.begin(), positions.end());
  set.lineEnd->SetActive(true);
  set.lineEnd->SetPosition(positions.back());
}

void FxFieldArea::SetVisibleMarker(bool visible) { CurResourceType().imageMarker->SetActive(visible); }

void FxFieldArea::UpdateMarkerPosition(const Vec3& position) { CurResourceType().imageMarker->SetPosition(position); }

// The collision box belongs to this component and not to a resource set, so it stays the same when
// the set changes.
void FxFieldArea::SetEnableMarkerCollision(bool enable) { markerCollision->object->SetActive(enable); }

void FxFieldArea::SetMarkerCollision(float width, float range, float height) {
  // The box takes width, height and range as x, y and z, which is not the order of the parameters.
  // Its centre lies at half the range, so a range of 8 covers 0 to 8 ahead of its object.
  markerCollision->SetSize({width, height, range});
  markerCollision->SetCenter({0, 0, range / 2});
}

void FxFieldArea::UpdateMarkerCollisionRotation(const Quat& rotation) {
  markerCollision->object->SetRotation(rotation);
}

}  // namespace Qel
