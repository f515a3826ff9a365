/*
 * Four independent components drive a renderer or its material, and none calls another. Two work
 * every frame, one switching its renderer by the alpha of a colour and one moving a texture
 * offset. The third sets scale and sprite size when it is enabled and again in the late steps
 * right after, and the last passes on a size once, at start.
 */
#include "render/effects/MaterialHelpers.h"

#include "engine/effects/SpriteRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

constexpr int StepsToFixCardArt = 5;

const Registered<CheckColorAlphaZero, CardArtScaleFix, UVScroll, ConvertScaleToTextureTiling> registered;

}  // namespace

void CheckColorAlphaZero::Fields(FieldVisitor& f) {
  f("render", render);
  f("isAnimatedMaterial", isAnimatedMaterial);
}

void CheckColorAlphaZero::FrameStep() {
  if (!render) render = object->Get<Renderer>();
  if (!render || !render->MaterialAt(0)) return;
  // The block is used only once it holds a _Color. Until then the material's colour decides, even
  // for an animated material.
  const bool isInBlock = isAnimatedMaterial && render->properties.Find("_Color");
  const Color color = isInBlock ? render->properties.GetColor("_Color") : render->MaterialAt(0)->GetColor("_Color");
  isAlphaZero = color.a == 0;
  render->SetEnabled(!isAlphaZero);
}

void CardArtScaleFix::Fields(FieldVisitor& f) {
  f("transformScale", transformScale);
  f("drawModeSize", drawModeSize);
}

void CardArtScaleFix::OnEnable() {
  enableCount = 0;
  Apply();
}

void CardArtScaleFix::LateStep() {
  // With the call in OnEnable, the size is applied six times: once at once and in five late steps.
  // After that, changes made elsewhere stay until the component is enabled again.
  if (enableCount >= StepsToFixCardArt) return;
  ++enableCount;
  Apply();
}

void CardArtScaleFix::Apply() {
  object->SetLocalScale(Vec3(transformScale));
  if (const Ref<SpriteRenderer> picture = object->Get<SpriteRenderer>()) {
    picture->drawMode = SpriteDrawMode::Sliced;
    picture->size = Vec2(drawModeSize);
  }
}

void UVScroll::Fields(FieldVisitor& f) {
  f("renderer", renderer);
  f("material", material);
  f("speed", speed);
  f("isIgnoreTimeScale", isIgnoreTimeScale);
  f("useMaterialKind", useMaterialKind);
  f("useOtherThanMainTex", useOtherThanMainTex);
  f("otherTexProperty", otherTexProperty);
}

void UVScroll::OnCreate() {
  if (useOtherThanMainTex) tilingProperty = PropertyId::Named(otherTexProperty + "_ST");
  const auto take = [this](Renderer& owner, size_t index) {
    renderer = &owner;
    material = useMaterialKind == MaterialKind::Shared ? owner.materials[index] : owner.OwnMaterial(index);
  };
  // A renderer that is already set wins, and its slot 0 replaces `material`, whatever was assigned
  // there.
  if (renderer && !renderer->materials.empty()) return take(*renderer, 0);
  if (!material) return;
  const std::string name = material->Name();
  for (const Ref<Renderer>& each : object->GetAllInChildren<Renderer>()) {
    for (size_t i = 0; i < each->materials.size(); ++i) {
      const std::string found = each->MaterialAt(i) ? each->MaterialAt(i)->Name() : std::string();
      // Materials are matched by name, and the suffix lets a renderer's own copy match as well as
      // the asset.
      if (found == name || found == name + " (Instance)") return take(*each, i);
    }
  }
}

void UVScroll::FrameStep() {
  // An instance rests while its renderer is not visible. A shared material keeps scrolling, since
  // other renderers may draw with it.
  if (useMaterialKind == MaterialKind::Instance && !(renderer && renderer->IsVisible())) return;
  // The fraction keeps both parts from 0 up to 1: 0.9 + 0.2 becomes 0.1, and 0.1 - 0.2 becomes
  // 0.9.
  uv = glm::fract(uv + speed * (isIgnoreTimeScale ? Time::UnscaledDelta() : Time::Delta()));
  WriteOffset(uv);
}

void UVScroll::WriteOffset(const Vec2& offset) {
  if (!material || !material->HasProperty(tilingProperty)) return;
  // The first two numbers are the tiling and are kept: (2, 2, 0, 0) with offset (0.1, 0.3) becomes
  // (2, 2, 0.1, 0.3).
  material->Set(tilingProperty, Vec4(Vec2(material->GetVector(tilingProperty)), offset));
}

void ConvertScaleToTextureTiling::OnStart() {
  if (const Ref<Renderer> renderer = object->Get<Renderer>()) {
    renderer->properties.Set("_Scaling", renderer->WorldBounds().Size());
  }
}

}  // namespace Qel
