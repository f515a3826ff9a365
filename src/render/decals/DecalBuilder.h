#pragma once

#include <span>

#include "engine/gpu/Mesh.h"

namespace Qel {

class SceneObject;

// Builds the mesh of a decal, in the decal's space: the triangles of a surface that face it, clipped to its unit box.
class DecalBuilder {
 public:
  // Adds the mesh that `affected` draws, or else its collider. `affected` may be null.
  void BuildDecalForObject(const Mat4& worldToDecal, const SceneObject* affected, float maxAngle);
  // Adds the triangles whose normal is less than `maxAngle` from the decal's backward axis. Returns how many it kept.
  int AddSurface(std::span<const Vec3> positions, std::span<const uint32_t> indices, const Mat4& toDecal,
                 float maxAngle);
  bool HasSurface() const { return mesh.positions.size() >= 4 && mesh.indices.size() >= 6; }
  // Maps the part `uv` of a texture over the box, and lifts the mesh off the surface. With fewer than two triangles it
  // returns a plain square.
  MeshData Finish(const Rect& uv, float pushDistance);

 private:
  void AddPolygon(std::span<const Vec3> corners, const Vec3& normal);
  uint32_t AddVertex(const Vec3& position, const Vec3& normal);

  MeshData mesh;
};

}  // namespace Qel
