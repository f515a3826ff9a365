/*
 * Each late step collects the walls that crowd the active shot, behind the camera and beside whom
 * it follows, and derives from them a shift for each large building. Retreat first puts everything
 * home, so bounds and shifts are always worked out from the home positions and never add up over
 * frames. Flat pieces then follow the house they hang on, and shadows are shifted back last, when
 * the list of moved renderers is complete.
 */
#include "render/scene/RetreatingWalls.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/Lighting.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

const Registered<RetreatingWalls> registered;

constexpr float SpareShare = 1.6f;  // so that awnings and sills are out of the picture too

bool CanRetreat(const MeshRenderer& renderer) { return bool(renderer.object->Get<FixedScenery>()); }

// A mural or a row of windows. What stands on the ground has a collider of its own there, so it stays.
bool IsFlatPiece(const Bounds& bounds) {
  constexpr float MostThickness = 1;
  // Extents are half sizes: 0.3 on the thinner side is a thickness of 0.6, which counts as flat.
  return std::min(bounds.extents.x, bounds.extents.z) * 2 < MostThickness;
}

// How far beside `goal` the camera sees before the wall hides the place.
float SeenWidth(const Collider& wall, const Vec3& eye, const Vec3& goal, const Vec3& aside, float most) {
  constexpr int Steps = 6;
  // Halves the range six times, taking `goal` itself as seen. From 1.4 metres the answer is within
  // about 0.02, and it is the lower end, so the room is never overrated.
  float seen = 0, hidden = most;
  for (int step = 0; step < Steps; ++step) {
    const float middle = (seen + hidden) / 2;
    const Vec3 way = goal + aside * middle - eye;
    (wall.Raycast({eye, Normalized(way)}, glm::length(way)) ? hidden : seen) = middle;
  }
  return seen;
}

bool HangsOn(const Bounds& piece, const Bounds& house) {
  constexpr float Gap = 0.5f, LeastHeight = 0.3f;
  // The height test leaves out pieces whose foot is level with that of the house, since they stand
  // on the ground.
  return house.DistanceTo(piece.center) < Gap && piece.Min().y > house.Min().y + LeastHeight;
}

}  // namespace

void RetreatingWalls::Fields(FieldVisitor& f) {
  f("minRadius", minRadius);
  f("maxRadius", maxRadius);
  f("fullDistance", fullDistance);
  f("zeroDistance", zeroDistance);
  f("returnSpeed", returnSpeed);
  f("sideRoom", sideRoom);
}

void RetreatingWalls::OnDisable() {
  BringHome();
  buildings.clear();
}

void RetreatingWalls::BringHome() const {
  for (const Building& building : buildings) {
    // The renderer may have been destroyed since it was moved.
    if (!building.renderer) continue;
    building.renderer->object->SetLocalPosition(building.home);
    building.renderer->shadowShift = {};
  }
}

void RetreatingWalls::LateStep() {
  const Ref<Camera> camera = Camera::Main();
  const Ref<CameraBrain> brain = camera ? camera->object->Get<CameraBrain>() : nullptr;
  const Ref<VirtualCamera> shot = brain ? brain->ActiveCamera() : nullptr;
  walls.clear();
  const Vec3 eye = camera ? camera->object->Position() : Vec3();
  if (shot && shot->follow && shot->wallAvoidance && shot->wallAvoidance->minDistance > 0) {
    FindWallsBehind(eye, shot->follow->Position(), *shot->wallAvoidance);
    FindWallsBeside(eye, shot->follow->Position(), *shot->wallAvoidance);
  }
  // Without walls this still runs while buildings are away, so that they can return step by step.
  if (!walls.empty() || !buildings.empty()) Retreat(eye);
}

void RetreatingWalls::FindWallsBehind(const Vec3& eye, const Vec3& goal, const CameraWallAvoidance& avoidance) {
  const float length = glm::distance(eye, goal);
  const Ray ray{goal, Normalized(eye - goal)};
  std::array<RaycastHit, 8> hits;
  for (const RaycastHit& hit : avoidance.FindObstacles(ray, length, hits)) {
    if (!CameraWallAvoidance::CanGiveWay(hit)) continue;
    // The normal points towards `goal`, so the dot product is negative once the camera is past the
    // wall. With a radius of 0.5 and the camera 1 metre past it, the depth is 1.5, and the wall
    // moves back 2.4.
    const float depth = avoidance.radius - glm::dot(eye - hit.point, hit.normal);
    // The upper limit leaves out walls that the camera has passed by `minDistance` or more.
    const bool isBehind = depth > 0 && depth < avoidance.minDistance + avoidance.radius;
    if (isBehind) walls.push_back({hit.point, hit.normal, depth * SpareShare});
  }
}

// The corner of a house would fill half of an upright view.
void RetreatingWalls::FindWallsBeside(const Vec3& eye, const Vec3& goal, const CameraWallAvoidance& avoidance) {
  const Vec3 right = Normalized(glm::cross(Axis::Up, goal - eye));
  std::array<RaycastHit, 8> hits;
  for (const Vec3& aside : {right, -right}) {
    const Vec3 way = goal + aside * sideRoom - eye;
    for (const RaycastHit& hit : avoidance.FindObstacles({eye, Normalized(way)}, glm::length(way), hits)) {
      const bool isHouse = glm::length(hit.collider->WorldBounds().extents) > minRadius;
      if (!isHouse || !CameraWallAvoidance::CanGiveWay(hit)) continue;
      // If the wall hides all but 0.5 of 1.4 metres, it has to give way by about 0.9.
      const float depth = sideRoom - SeenWidth(*hit.collider, eye, goal, aside, sideRoom);
      const bool runsAlong = glm::dot(hit.normal, aside) < -0.5f;
      // A wall that faces the line of sight retreats along its own normal. A face turned to the
      // camera would only slide away from it and still hide the place, so that house goes
      // sideways: ShiftOf moves against the normal, and `-aside` thus means towards `aside`.
      walls.push_back({hit.point, runsAlong ? hit.normal : -aside, depth});
    }
  }
}

void RetreatingWalls::Retreat(const Vec3& eye) {
  // Must come before the list is emptied, which holds the home positions, and before WorldBounds
  // is read below.
  BringHome();
  const auto before = std::exchange(buildings, {});
  ForEachEnabled<MeshRenderer>([&](MeshRenderer& renderer) {
    const float radius = renderer.WorldSphere().radius;
    if (radius <= minRadius || radius > maxRadius || !CanRetreat(renderer)) return;
    const Bounds bounds = renderer.WorldBounds();
    if (IsFlatPiece(bounds)) return;
    const auto known = std::ranges::find(before, Ref<MeshRenderer>(&renderer), &Building::renderer);
    // A building that was at home until now starts from no shift.
    const Vec3 shift = known == before.end() ? Vec3() : known->shift;
    const Vec3 wanted = ShiftOf(bounds, eye);
    // It must be out of the way at once, but may take its time to come back.
    const bool returns = glm::length(wanted) < glm::length(shift);
    // At a speed of 8, a step of 0.02 seconds brings it back by at most 0.16 metres. One that
    // arrives has no shift and drops out of the list.
    const Vec3 next = returns ? MoveTowards(shift, wanted, returnSpeed * Time::Delta()) : wanted;
    if (next != Vec3()) Move(renderer, bounds, next);
  });
  if (buildings.empty()) return;
  TakeAlongWhatHangsOnThem();
  LeaveShadowsAtHome();
}

void RetreatingWalls::TakeAlongWhatHangsOnThem() {
  // Move appends to the same list, so the count is fixed first: pieces are matched with houses
  // only, not with other pieces. The end is rebuilt from it for each renderer, as an append may
  // invalidate iterators.
  const auto houses = std::ssize(buildings);
  ForEachEnabled<MeshRenderer>([&](MeshRenderer& renderer) {
    const Bounds bounds = renderer.WorldBounds();
    if (!IsFlatPiece(bounds) || renderer.WorldSphere().radius > maxRadius) return;
    const auto end = buildings.begin() + houses;
    const auto house =
        std::find_if(buildings.begin(), end, [&](const Building& each) { return HangsOn(bounds, each.bounds); });
    if (house != end && CanRetreat(renderer)) Move(renderer, bounds, house->shift);
  });
}

// Takes `shift` by value, because it may come from an entry of `buildings`, whose storage the
// append can move.
void RetreatingWalls::Move(MeshRenderer& renderer, const Bounds& bounds, Vec3 shift) {
  SceneObject& object = *renderer.object;
  buildings.push_back({&renderer, bounds, object.LocalPosition(), shift});
  object.SetPosition(object.Position() + shift);
}

// Only where the sun shines from behind a house. If it shines on the front, the house would stand in the shadow that it
// leaves there, and its real one falls behind it, where nobody looks.
void RetreatingWalls::LeaveShadowsAtHome() const {
  const Ref<Camera> camera = Camera::Main();
  const Light* sun = camera ? Light::For(*camera) : nullptr;
  if (!sun) return;
  const Vec3 sunlight = sun->object->Forward();
  for (const Building& building : buildings) {
    if (glm::dot(sunlight, building.shift) < 0) building.renderer->shadowShift = -building.shift;
  }
}

Vec3 RetreatingWalls::ShiftOf(const Bounds& home, const Vec3& eye) const {
  // With distances of 6 and 16, a building 11 metres away gets half of the shift.
  const float share = 1 - InverseLerp(fullDistance, zeroDistance, home.DistanceTo(eye));
  Vec3 shift;
  for (const Wall& wall : walls) {
    const bool isBehind = glm::dot(home.center - wall.point, wall.normal) < 0;
    // A building that ends below the point that was hit can't be the wall there.
    if (!isBehind || home.Max().y < wall.point.y) continue;
    // Two houses of one row are one wall.
    const float missing = wall.depth * share + glm::dot(shift, wall.normal);
    if (missing > 0) shift -= wall.normal * missing;
  }
  return shift;
}

}  // namespace Qel
