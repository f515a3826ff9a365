#pragma once

#include "engine/gpu/Material.h"
#include "engine/ui/canvas/UiMesh.h"
#include "engine/ui/layout/LayoutElement.h"

namespace Qel {

class Canvas;
class Mask;

// A copy of a graphic in one colour, behind it.
struct DropShadow {
  void Fields(FieldVisitor& f);
  bool operator==(const DropShadow&) const = default;

  Vec2 offset{6, -6};
  Color color{0, 0, 0, 1};
};

// A line along a graphic's edge.
struct Outline {
  void Fields(FieldVisitor& f);
  bool operator==(const Outline&) const = default;

  float width = 4;
  Color color{0, 0, 0, 1};
};

// The base class of everything that a canvas draws and pointers can hit. Its mesh is cached until it is marked as
// changed. An object has at most one graphic.
class Graphic : public LayoutComponent {
 public:
  void Fields(FieldVisitor& f) override;

  const Color& GetColor() const { return color; }
  void SetColor(const Color& newColor) { Restyle(color, newColor); }
  void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }
  // Multiplies all its colours, outline and shadow too: how a control shows its state.
  void SetTint(const Color& newTint);
  // Empty: the usual one. Another gets the texture as _MainTex, and is drawn by itself.
  const AssetRef<Material>& GetMaterial() const { return material; }
  void SetMaterial(AssetRef<Material> newMaterial) { Restyle(material, newMaterial); }

  void OnMoved() override { MarkMisplaced(); }

  bool raycastTarget = true;  // it takes pointers, and so keeps them from what lies beneath
  float hitScale = 1;         // and does so in a rectangle so many times as large as its own

 protected:
  // Adds its triangles, in its own space, and returns their texture: null for the atlas.
  virtual Texture* BuildMesh(UiMesh& mesh, float pixelsPerUnit) = 0;
  virtual bool SnapsToPixels() const { return false; }

  void MarkMeshChanged();
  // Each sets a field and marks the graphic as changed. The first is for a field that affects the mesh, the second for
  // one that also affects the preferred size.
  template <class T>
  bool Restyle(T& field, const T& value) {
    if (field == value) return false;
    field = value;
    MarkMeshChanged();
    return true;
  }
  template <class T>
  bool Reshape(T& field, const T& value) {
    if (!Restyle(field, value)) return false;
    MarkLayout();
    return true;
  }

  void OnEnable() override;
  void OnDisable() override;
  void OnHierarchyChanged() override;
  void OnFieldAnimated() override;
  void OnResized() override { MarkMeshChanged(); }

 private:
  friend class CanvasContent;

  // The values that it inherits from its ancestors.
  struct Inheritance {
    bool operator==(const Inheritance&) const = default;

    float alpha = 1;
    const Mask* mask = nullptr;
    uint64_t maskVersion = 0;
  };
  // What all graphics of a root canvas are placed by.
  struct Space {
    Mat4 fromWorld;
    Vec2 corner;
    float pixelsPerUnit = 1;
    int atlasGeneration = 0;
  };

  void MarkMisplaced();
  void LeaveCanvas();
  void Refresh(const Space& space);
  void Place(const Space& space);

  Color color;
  AssetRef<Material> material;
  Color tint;

  Ref<Canvas> root;
  size_t batch = 0;
  Inheritance inherited;
  UiMesh own;
  UiMesh placed;  // in the root canvas's space, tinted and clipped
  Texture* texture = nullptr;
  float builtForPixelsPerUnit = 0;
  int builtForAtlas = 0;  // 0: the mesh has changed
  bool isMisplaced = true;
};

}  // namespace Qel
