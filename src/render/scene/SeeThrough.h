#pragma once

#include <functional>

#include "engine/render/Renderer.h"

namespace Qel {

class Camera;
class MeshRenderer;
class VirtualCamera;

// Makes things and people transparent while they stand between the main camera and what it follows: a tree, a parked
// car, a team mate. Scenery that would cover most of the picture, or of its upper half, goes altogether. If it stands a
// little beyond, as a tree does whose crown hangs over the player, a trace of it stays. Whoever is followed fades as
// well when the camera comes very close, and so do the effects before them and a large effect that surrounds them, such
// as a field of flames. A threat fades less, so that nobody is beaten by what they can't see. Large effects, giants and
// other summoned things also fade a little before a rival. It works while a camera that keeps out of walls is shown;
// buildings are left to that camera.
class SeeThrough : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;
  // Lets a figure fade in this frame, wherever it stands.
  void Cover(const SceneObject& figure) { Cover(figure, alpha); }
  void Cover(const SceneObject& figure, float leastAlpha);
  // The look that a material gets while it is seen through, or nothing if it can't fade.
  static AssetRef<Material> TransparentCopy(const Material& material);

  Ref<SceneObject> subject;                            // whom the camera follows
  std::function<bool(const SceneObject&)> isThreat;    // asked only while there is a subject; may be empty
  std::function<bool(const SceneObject&)> isSummoned;  // by a skill, as a giant is; may be empty
  // The person or chest that a part belongs to; may be empty, as may its result. All parts fade together, and stay
  // whole beyond the subject.
  std::function<Ref<SceneObject>(const SceneObject&)> figureOf;
  std::vector<Vec3> rivals;  // whom the subject should see past effects and summoned things

 private:
  struct Veil {
    // Notices that somebody else has changed the renderer's colour, as a hit's flash does.
    void FollowTint();

    Ref<Renderer> renderer;
    std::vector<AssetRef<Material>> materials;  // the renderer's own, which it gets back
    std::optional<Color> ownColor;
    std::optional<Color> shownColor;  // as this component last set it
    float alpha = 1;
    float goal = 1;  // the least that this frame has asked for
  };

  // From the camera to the subject.
  struct Way {
    // Whether the next place is farther along the way.
    bool LeadsPast(const Vec3& place, const Vec3& next) const;

    const Camera& camera;
    Vec3 eye;
    Vec3 goal;   // the followed point,
    Vec3 end;    // and the place a little before it up to which nothing may stand
    Vec3 aside;  // from there to the place beside it that stays in sight too
    Vec3 knees;  // of the subject
    float length;
  };

  void OnDisable() override;
  float FullEffectDistance(const Camera& camera, const VirtualCamera& shot) const;
  void FindObstacles(const Camera& camera, const Vec3& goal);
  Way WayTo(const Vec3& goal, const Camera& camera) const;
  float AlphaOf(const MeshRenderer& renderer, const Way& way) const;
  bool HidesASide(const Bounds& box, float radius, const Way& way) const;
  void FindEffects(const Vec3& eye, const Vec3& goal);
  void FindSummonedThings(const Vec3& eye, const Vec3& goal);
  bool HidesRival(const Bounds& box, const Vec3& eye) const;
  bool IsScenery(const SceneObject& thing) const;
  bool FillsView(const Renderer& renderer, const Bounds& box, const Camera& camera) const;
  bool KeepVeil(const Renderer& renderer, float leastAlpha);
  void Cover(Renderer& renderer, float leastAlpha);
  void AddVeil(Renderer& renderer, float leastAlpha);
  bool Fade(Veil& veil) const;
  static void Restore(Veil& veil);

  float alpha = 0.25f;
  float threatAlpha = 0.7f;
  float fadeSeconds = 0.2f;
  float maxRadius = 6;           // metres: what is larger than a palm tree stays
  float clearance = 0.9f;        // metres before the followed point that stay as they are
  float kneeHeight = 0.4f;       // metres above the subject's feet: what hides these, as a bin does, fades too
  float nearDistance = 1;        // what is this close to the camera fades wherever it stands
  float subjectDistance = 1.5f;  // between the camera and the followed point, for the subject to fade
  float sideRoom = 0.9f;         // metres to each side of the subject that stay in sight past a container,
  float leastSideRadius = 2;     // or anything else that is at least this large
  float filledShare = 0.6f;      // of the picture or its upper half, for scenery to go altogether
  float aheadAlpha = 0.12f;      // of a tree that fills as much from beyond the subject, who may run into its trunk
  float effectAlpha = 0.35f;     // of an effect that surrounds the subject,
  float effectRadius = 1;        // if it is at least this large
  float rivalAlpha = 0.5f;       // of an effect as large that hides a rival

  std::vector<Veil> veils;
};

}  // namespace Qel
