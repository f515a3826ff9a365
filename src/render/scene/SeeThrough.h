#pragma once

#include <functional>

#include "engine/render/Renderer.h"

namespace Qel {

// Makes people and chests transparent while they stand right between the main camera and the player whom it follows,
// and that player as well when the camera comes very close. It works while a camera that keeps out of walls is shown.
class SeeThrough : public Component {
 public:
  void LateStep() override;
  // The look that a material gets while it is seen through, or nothing if it can't fade.
  static AssetRef<Material> TransparentCopy(const Material& material);

  Ref<SceneObject> subject;  // whom the camera follows
  // Returns the person or chest that a part belongs to, if any. Asked only while there is a subject.
  std::function<Ref<SceneObject>(const SceneObject&)> figureOf;

 private:
  struct Veil {
    // Notices that somebody else has changed the renderer's colour, as a hit's flash does.
    void FollowTint();

    Ref<Renderer> renderer;
    std::vector<AssetRef<Material>> materials;  // the renderer's own, which it gets back
    std::optional<Color> ownColor;
    std::optional<Color> shownColor;  // as this component last set it
    float alpha = 1;
    bool isWanted = true;  // in this frame
  };

  void OnDisable() override;
  void FindFigures(const Vec3& eye, const Vec3& goal);
  void Cover(const SceneObject& figure);
  static bool Fade(Veil& veil);
  static void Restore(Veil& veil);

  std::vector<Veil> veils;
};

}  // namespace Qel
