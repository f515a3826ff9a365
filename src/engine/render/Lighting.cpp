/*
 * Picks the light and environment for a camera, places the light's shadow map and hands light,
 * ambient and fog values to the shaders. ShadowView::For wraps the part of the view that gets
 * shadows in a sphere, then fits an orthographic box around it in the light's space. Because the
 * sphere keeps its size while the camera turns, the texels keep theirs, which the snapping to
 * whole texels relies on.
 */
#include "engine/render/Lighting.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderQuality.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

// How far towards the sun things still cast their shadows into the view.
constexpr float CasterReach = 60;
// Also keeps a resolution of zero or less away from the division that yields texelMetres.
constexpr int MinShadowResolution = 64;
constexpr int MaxShadowResolution = 4096;

const Registered<Light, Environment> registered;

// The smallest sphere around what the camera sees up to `distance`. Its size doesn't change as the camera turns.
Sphere AroundView(const Camera& camera, float distance) {
  const Vec3 eye = camera.object->Position();
  const Vec3 forward = camera.object->Forward();
  const float halfHeight =
      camera.orthographic ? camera.orthographicSize : distance * std::tan(Radians(camera.fieldOfView / 2));
  const float squaredCorner = SquaredLength(Vec2(camera.Aspect(), 1) * halfHeight);
  // In perspective this point is as far from the eye as from the far corners. With distance 30 and
  // squaredCorner 300 it lies (30 + 10) / 2 = 20 ahead, and the radius is sqrt(300 + 100) = 20. A
  // very wide view would put it beyond the far plane, so it stops at `distance`, where the corners
  // alone set the radius.
  const float ahead =
      camera.orthographic ? distance / 2 : std::min(distance, (distance + squaredCorner / distance) / 2);
  return {eye + forward * ahead, std::sqrt(squaredCorner + (distance - ahead) * (distance - ahead))};
}

}  // namespace

Light* Light::For(const Camera& camera) {
  Light* last = nullptr;
  ForEachEnabled<Light>([&](Light& light) {
    if ((light.cullingMask & camera.cullingMask).bits != 0) last = &light;
  });
  return last;
}

void Light::Fields(FieldVisitor& f) {
  f("color", color);
  f("intensity", intensity);
  f("cullingMask", cullingMask);
  f("shadowStrength", shadowStrength);
  f("shadowDistance", shadowDistance);
  f("shadowResolution", shadowResolution);
  f("softShadows", softShadows);
}

Environment* Environment::Current() {
  Environment* last = nullptr;
  ForEachEnabled<Environment>([&last](Environment& environment) { last = &environment; });
  return last;
}

void Environment::Fields(FieldVisitor& f) {
  f("ambientSky", ambientSky);
  f("ambientGround", ambientGround);
  f("fogColor", fogColor);
  f("fogDensity", fogDensity);
  f("fogStart", fogStart);
  f("sky", sky);
}

std::optional<ShadowView> ShadowView::For(const Camera& camera, const Light* light) {
  // Distances of zero must end here, because AroundView divides by the distance.
  if (!light || !camera.shadows || light->shadowStrength <= 0 || light->shadowDistance <= 0) return std::nullopt;
  const RenderQuality& quality = RenderQuality::Current();
  if (quality.maxShadowDistance <= 0) return std::nullopt;
  const auto [center, radius] =
      AroundView(camera, std::min({light->shadowDistance, quality.maxShadowDistance, camera.farClip}));
  // The conjugate of a unit rotation is its inverse. The light's position is left out, so the
  // texel grid stays fixed to the world when the light is merely moved.
  ShadowView shadow{.view = glm::mat4_cast(glm::conjugate(light->object->Rotation())),
                    .resolution = std::clamp(std::min(light->shadowResolution, quality.maxShadowResolution),
                                             MinShadowResolution, MaxShadowResolution),
                    .strength = Clamp01(light->shadowStrength),
                    .isSoft = light->softShadows && quality.softShadows};
  // The sphere's diameter spans the map: radius 20 at 1024 texels makes about 0.04 metres each.
  shadow.texelMetres = 2 * radius / shadow.resolution;
  // The map moves by whole texels, or the edges of shadows would crawl as the camera moves.
  const Vec3 middle = glm::round(TransformPoint(shadow.view, center) / shadow.texelMetres) * shadow.texelMetres;
  // Smaller z is nearer to the light, so only the near side is pushed out, to catch casters
  // between the light and the view.
  shadow.projection = glm::orthoLH_NO(middle.x - radius, middle.x + radius, middle.y - radius, middle.y + radius,
                                      middle.z - radius - CasterReach, middle.z + radius);
  return shadow;
}

void SetLightingGlobals(PropertyBlock& globals, const Light* light, const Environment* environment) {
  // Shaders get the direction towards the light. Without one, the direction still has a length and
  // the colour is zero.
  globals.Set("_LightDirection", light ? -light->object->Forward() : Axis::Up);
  globals.Set("_LightColor", light ? light->color.ToLinear() * light->intensity : Vec4());
  globals.Set("_AmbientSky", (environment ? environment->ambientSky : Environment::UsualSky).ToLinear());
  globals.Set("_AmbientGround", (environment ? environment->ambientGround : Environment::UsualGround).ToLinear());
  globals.Set("_FogColor", environment ? environment->fogColor : Color());
  globals.Set("_Fog", environment ? Vec2(environment->fogDensity, environment->fogStart) : Vec2());
}

}  // namespace Qel
