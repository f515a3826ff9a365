#pragma once

#include "engine/effects/EffectMesh.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/render/Renderer.h"

namespace Qel {

// How a particle is turned, before its own rotation about the line of sight.
enum class ParticleFacing {
  Camera,
  Velocity,  // its right side leads, and it is stretched: sparks, rain
  Upright,   // to the camera, about the vertical only
  Ground,    // lies flat
  Object,    // as the system's object
  Tumbling,  // spins about an axis of its own: confetti, shards
};

// Draws the particles of the system on its object with the first material, and their trails with the second.
// While it is disabled they live on unseen. Squares that face a perspective camera never fill its view: close to it
// they are drawn smaller.
class ParticleRenderer : public Renderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override;
  void Submit(const CameraFrame& frame, DrawList& list) override;

  ParticleFacing facing = ParticleFacing::Camera;
  AssetRef<Mesh> mesh;           // in place of a square
  float aspect = 1;              // width for a height of 1
  float stretchSeconds = 0;      // for Velocity: it is longer by the way that it goes in this time
  Vec2Int tiles{1, 1};           // the texture's columns and rows of pictures; each particle takes one by chance
  bool animatesTiles = false;    // or all in its life, in reading order
  bool sortsByDistance = false;  // or the youngest lie on top
  float trailWidth = 1;          // times the particle's size

 private:
  // What all particles share while one camera's triangles are built.
  struct View {
    const ParticleSystem& system;
    Mat4 toWorld;
    float sizeScale;
    Mat3 axes;
    Vec4 eye;
  };

  const ParticleSystem* System() const;
  bool FacesCamera() const;
  Mat3 SharedAxes(const CameraFrame& frame) const;
  Mat3 AxesOf(const Particle& particle, const Vec3& place, float size, const View& view) const;
  Rect TileOf(const Particle& particle) const;
  void Order(const View& view);
  void Add(size_t index, const View& view);
  void AddTrail(const ParticleTrail& trail, const RibbonPoint& head, const View& view);

  mutable Ref<ParticleSystem> system;
  RecycledVector<std::pair<float, uint32_t>> order;  // how near, and which
  EffectMesh bodies;
  EffectMesh ribbons;
};

}  // namespace Qel
