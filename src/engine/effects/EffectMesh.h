#pragma once

#include <span>

#include "engine/base/Recycled.h"
#include "engine/gpu/Mesh.h"

namespace Qel {

class DrawList;
class Material;

// A point of a band's middle line.
struct RibbonPoint {
  Vec3 position;
  float width = 0;
  Color color;
  float u = 0;  // the texture runs along the band
};

// Triangles that a renderer builds anew for each camera, and owns. Its memory is used again.
class EffectMesh {
 public:
  void Clear();

  // `right` and `up` span the whole of it.
  void AddQuad(const Vec3& center, const Vec3& right, const Vec3& up, const Color& color, const Rect& uv);
  void AddMesh(const MeshData& mesh, const Vec3& position, const Mat3& axes, const Color& color, const Rect& uv);
  // It turns its face to `eye`: a point, or with w = 0 a direction. If it ends where it begins, it has no seam.
  void AddRibbon(std::span<const RibbonPoint> points, const Vec4& eye);

  // Once after each Clear. Nothing without a material.
  void Submit(DrawList& list, const Material* material, const Mat4& model = {});

 private:
  void JoinLastFour();

  RecycledVector<StreamVertex> vertices;
  RecycledVector<uint32_t> indices;
  VertexStream stream;
};

}  // namespace Qel
