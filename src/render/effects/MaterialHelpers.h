#pragma once

#include <string>

#include "engine/gpu/Material.h"
#include "engine/scene/SceneObject.h"

// Small components that drive the renderer on their object, or its material.
namespace Qel {

class Renderer;

// Switches a renderer off while the alpha of its _Color is exactly 0.
class CheckColorAlphaZero : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<Renderer> render;             // empty: the one on its object
  bool isAnimatedMaterial = false;  // the colour is in the renderer's property block
  bool isAlphaZero = false;
};

// Keeps the SpriteRenderer of its object at a fixed size, whichever card picture it shows.
class CardArtScaleFix : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  float transformScale = 1;
  float drawModeSize = 1;

 private:
  void OnEnable() override;
  void Apply();

  int enableCount = 0;
};

// Scrolls a texture of a material. The shader "Effect" can also do that by itself, with _Scroll.
class UVScroll : public Component {
 public:
  enum class MaterialKind { Instance, Shared };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<Renderer> renderer;  // empty: the first one at or below its object that draws with `material`
  AssetRef<Material> material;
  Vec2 speed{0.5f, 0.5f};
  bool isIgnoreTimeScale = false;
  MaterialKind useMaterialKind = MaterialKind::Instance;
  bool useOtherThanMainTex = false;
  std::string otherTexProperty;

 private:
  void OnCreate() override;
  void OnDestroy() override { WriteOffset({}); }
  void WriteOffset(const Vec2& offset);

  PropertyId tilingProperty = "_MainTex_ST";
  Vec2 uv;
};

// Passes its renderer's size in the world to the shader, as _Scaling.
class ConvertScaleToTextureTiling : public Component {
  void OnStart() override;
};

}  // namespace Qel
