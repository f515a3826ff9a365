#pragma once

#include <functional>

#include "engine/render/Renderer.h"
#include "render/scene/SightLines.h"

namespace Qel {

class Camera;
class MeshRenderer;

// Keeps the view to the player whom the main camera follows free, while a camera that keeps out of walls is shown.
// Scenery whose material has the keyword OBSTACLE fades away, each thing as a whole with its children. People and
// chests right between camera and player turn transparent, and so does that player if the camera comes very close.
class SeeThrough : public Component {
 public:
  void LateStep() override;
  // The looks that a material can get while it is seen through. None if it can't fade.
  static std::vector<AssetRef<Material>> TransparentCopies(const Material& material);

  Ref<SceneObject> subject;  // whom the camera follows
  // Returns the person or chest that a part belongs to, if any. Asked only while there is a subject.
  std::function<Ref<SceneObject>(const SceneObject&)> figureOf;

 private:
  struct Veil {
    // Notices that somebody else has changed the renderer's colour, as a hit's flash does.
    void FollowTint();

    Ref<Renderer> renderer;
    std::vector<AssetRef<Material>> materials;  // the renderer's own, which it gets back
    std::vector<AssetRef<Material>> faded;      // transparent copies of them
    std::optional<Color> ownColor;
    std::optional<Color> shownColor;  // as this component last set it
    float leastAlpha = 0;
    float alpha = 1;
    float secondsLeft = 0;  // until it may return
  };

  void OnDisable() override;
  void AimSightLines(const Camera& camera, const Vec3& goal);
  void CheckScenery(const MeshRenderer& renderer);
  void CheckFigure(const MeshRenderer& renderer, const Vec3& eye, const Vec3& goal);
  void Cover(const SceneObject& thing, float leastAlpha);
  static bool Fade(Veil& veil);
  static void Restore(Veil& veil);

  std::vector<Veil> veils;
  SightLines toSubject;
  SightLines throughPicture;
};

}  // namespace Qel
