/*
 * Bakes the walkable patches of a scene with Recast. The colliders are first collected as
 * triangles in world space, each triangle marked by its slope. The stage around them is then
 * divided into square tiles, and a fresh finder for each tile rasterizes the pieces that touch it,
 * filters out ground without room for the walker, and appends one patch per storey. All tiles
 * share the stage's bottom and cell grid, which lets neighbouring patches line up. Failures
 * surface as exceptions, and the Recast objects are freed by their holders.
 */
#include "engine/navigation/detail/LayerBuilder.h"

#include <recastnavigation/Recast.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace Qel::Detail {
namespace {

constexpr float LevelSlope = 3;  // degrees
constexpr float LargestWalker = 5;

template <class T, void (*release)(T*)>
using Held = std::unique_ptr<T, decltype([](T* held) { release(held); })>;
using Heightfield = Held<rcHeightfield, &rcFreeHeightField>;

// Recast reports failure, such as a failed allocation, by returning false; this turns it into an
// exception.
void Require(bool hasWorked) {
  if (!hasWorked) throw std::runtime_error("the colliders are too intricate for a path mesh");
}

// One collider's triangles.
struct Piece {
  Collider::Surface surface;
  // Recast takes these as area ids, so there must be exactly one for every three indices.
  std::vector<uint8_t> ground;  // by triangle
  Bounds bounds;
};

Piece PieceOf(Collider::Surface surface, float steepestSlope) {
  const auto& [points, indices] = surface.triangles;
  // Starts from the first point, so the surface must have one. CollectPieces passes on only
  // surfaces with indices.
  Piece piece{.bounds = {points[0]}};
  for (const Vec3& point : points) piece.bounds.Encapsulate(point);
  for (size_t i = 0; i < indices.size(); i += 3) {
    const Vec3& corner = points[indices[i]];
    const Vec3 normal = glm::cross(points[indices[i + 1]] - corner, points[indices[i + 2]] - corner);
    // A convex body keeps its winding, so its underside isn't ground: a normal straight down is
    // 180 degrees from up. Other surfaces are taken from either side, and the same normal is
    // flipped to 0 degrees, which is Level.
    const float slope = Angle(surface.isConvex || normal.y > 0 ? normal : -normal, Axis::Up);
    piece.ground.push_back(slope > steepestSlope ? NoGround : slope > LevelSlope ? Slope : Level);
  }
  // Moved only now, because `points` and `indices` refer into `surface`.
  piece.surface = std::move(surface);
  return piece;
}

void CollectPieces(const SceneObject& object, const PathMeshSettings& settings, std::vector<Piece>& pieces) {
  // Returning here leaves out the whole subtree, so a collider on a child of a Rigidbody doesn't
  // count either. The layer check below concerns one object, and its children are still visited.
  if (!object.IsActiveSelf() || object.Get<Rigidbody>()) return;
  for (const Ref<Collider>& collider : object.GetAll<Collider>()) {
    if (!collider->IsEnabled() || collider->IsTrigger() || !settings.layers.Contains(object.Layer())) continue;
    Collider::Surface surface = collider->WorldSurface();
    if (!surface.triangles.indices.empty()) pieces.push_back(PieceOf(std::move(surface), settings.steepestSlope));
  }
  for (const SceneObject& child : object.Children()) CollectPieces(child, settings, pieces);
}

// Finds the patches of one tile. It looks a border's width beyond the tile, so that neighbours agree on their edge.
class TilePatchFinder {
 public:
  // Radius and height are rounded up to whole cells and the step is rounded down, so the baked
  // walker is never smaller or more able than the settings say. The volume spans the tile and its
  // border sideways, and leaves room above the stage for a walker on the highest floor.
  TilePatchFinder(const PathMeshSettings& settings, const Bounds& stage, int x, int z)
      : x(x),
        z(z),
        radius(static_cast<int>(std::ceil(settings.radius / CellSize))),
        height(static_cast<int>(std::ceil(settings.height / CellHeight))),
        step(static_cast<int>(settings.stepHeight / CellHeight)),
        min(stage.Min() + Vec3(x * TileCells - border, 0, z * TileCells - border) * CellSize),
        max(min.x + width * CellSize, stage.Max().y + settings.height, min.z + width * CellSize) {}

  void Add(const Piece& piece) {
    if (glm::any(glm::greaterThan(piece.bounds.Min(), max)) || glm::any(glm::lessThan(piece.bounds.Max(), min))) return;
    if (!piece.surface.isConvex) return Rasterize(piece, *field);

    // Recast knows only surfaces, and would find a floor inside every house.
    const Heightfield shell = MakeField();
    Rasterize(piece, *shell);
    // Fills each column from its lowest to its highest span, which is right because a convex body
    // has no gaps. The column takes the area of the top, so only the top can become ground.
    for (int cell = 0; cell < width * width; ++cell) {
      const rcSpan* lowest = shell->spans[cell];
      if (!lowest) continue;
      const rcSpan* highest = lowest;
      while (highest->next) highest = highest->next;
      // Recast stores spans row by row: in a field 10 cells wide, cell 23 is at x 3, z 2.
      Require(rcAddSpan(&context, *field, cell % width, cell / width, lowest->smin, highest->smax, highest->area, 1));
    }
  }

  // The order matters. Low obstacles within a step of walkable ground become walkable first, and
  // then whatever lacks headroom is ruled out, those included. Erosion pulls the ground back from
  // walls and edges by the radius, so that a path may treat the walker as a point. Only then is it
  // split into storeys, which don't overlap within themselves.
  void Finish(std::vector<Patch>& patches) {
    rcFilterLowHangingWalkableObstacles(&context, step, *field);
    rcFilterWalkableLowHeightSpans(&context, height, *field);
    const Held<rcCompactHeightfield, &rcFreeCompactHeightfield> floors(rcAllocCompactHeightfield());
    Require(rcBuildCompactHeightfield(&context, height, step, *field, *floors));
    Require(rcErodeWalkableArea(&context, radius, *floors));
    const Held<rcHeightfieldLayerSet, &rcFreeHeightfieldLayerSet> storeys(rcAllocHeightfieldLayerSet());
    Require(rcBuildHeightfieldLayers(&context, *floors, border, height, *storeys));

    for (int storey = 0; storey < storeys->nlayers; ++storey) {
      const rcHeightfieldLayer& layer = storeys->layers[storey];
      Patch& patch = patches.emplace_back(x, z, storey, layer.bmin[1]);
      // The storeys come without the border, so each is TileCells wide and deep and fills the
      // patch's arrays exactly. Heights count from the storey's own bottom, not from the stage's.
      std::copy_n(layer.heights, patch.heights.size(), patch.heights.begin());
      std::copy_n(layer.areas, patch.ground.size(), patch.ground.begin());
      std::copy_n(layer.cons, patch.connections.size(), patch.connections.begin());
    }
  }

 private:
  Heightfield MakeField() {
    Heightfield made(rcAllocHeightfield());
    Require(rcCreateHeightfield(&context, *made, width, width, &min.x, &max.x, CellSize, CellHeight));
    return made;
  }

  void Rasterize(const Piece& piece, rcHeightfield& into) {
    const auto& [points, indices] = piece.surface.triangles;
    Require(rcRasterizeTriangles(&context, &points[0].x, static_cast<int>(points.size()), indices.data(),
                                 piece.ground.data(), static_cast<int>(piece.ground.size()), into, 1));
  }

  // Members are initialised in the order of declaration, and later ones use earlier ones: `border`
  // needs `radius`, `width` needs `border`, `min` and `max` need both, and `field` needs all of
  // these and the context. Don't reorder them.
  const int x, z;
  const int radius, height, step;  // in cells
  // Erosion also eats inwards from the edge of the field. A border wider than the radius keeps
  // that out of the tile itself. With a radius of 2 cells, the border is 5 and the field is 10
  // cells wider than the tile.
  const int border = radius + 3;
  const int width = TileCells + 2 * border;
  const Vec3 min, max;
  rcContext context{false};
  const Heightfield field = MakeField();
};

Bounds BoundsOf(const std::vector<Piece>& pieces) {
  Bounds bounds = pieces[0].bounds;
  for (const Piece& piece : pieces) {
    bounds.Encapsulate(piece.bounds.Min());
    bounds.Encapsulate(piece.bounds.Max());
  }
  // Recast rounds heights up. This offset puts a floor at a round height just below a cell's top, never just above.
  constexpr float Epsilon = 0.002f;
  // If the lowest point lies 5.3 cell heights up, the bottom is at 3 cell heights plus the offset.
  const float bottom = (std::floor(bounds.Min().y / CellHeight) - 2) * CellHeight + Epsilon;
  return Bounds::MinMax({bounds.Min().x, bottom, bounds.Min().z}, bounds.Max());
}

}  // namespace

NavMeshLayers BuildNavMeshLayers(const SceneObject& root, const PathMeshSettings& settings) {
  for (const float measure : {settings.radius, settings.height, settings.stepHeight}) {
    // Written as a negated range so that NaN fails too.
    if (!(measure >= 0 && measure <= LargestWalker)) throw std::runtime_error("the walker's measures make no sense");
  }
  std::vector<Piece> pieces;
  CollectPieces(root, settings, pieces);
  if (pieces.empty()) throw std::runtime_error("there is no collider to walk on");

  const Bounds stage = BoundsOf(pieces);
  const glm::ivec3 tiles = glm::ceil(stage.Size() / TileSize);
  // The cast comes before the product, which could overflow an int. The height is limited because
  // a Recast span stores its ends in a fixed number of bits.
  if (static_cast<size_t>(tiles.x) * tiles.z > NavMeshLayers::MostPatches ||
      stage.Size().y > RC_SPAN_MAX_HEIGHT * CellHeight) {
    throw std::runtime_error("the colliders lie too far apart for a path mesh");
  }
  NavMeshLayers meshLayers{{stage.Min().x, stage.Min().z, settings.radius, settings.height, settings.stepHeight}};
  for (int z = 0; z < tiles.z; ++z) {
    for (int x = 0; x < tiles.x; ++x) {
      TilePatchFinder surveyor(settings, stage, x, z);
      for (const Piece& piece : pieces) surveyor.Add(piece);
      surveyor.Finish(meshLayers.patches);
    }
  }
  if (meshLayers.patches.empty()) throw std::runtime_error("no collider has room to stand on");
  // The check above counted tiles, but a tile may yield several storeys and so several patches.
  Require(meshLayers.patches.size() <= NavMeshLayers::MostPatches);
  return meshLayers;
}

}  // namespace Qel::Detail
