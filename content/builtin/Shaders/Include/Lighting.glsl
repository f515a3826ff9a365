// The sun with its shadows, ambient light and fog.
#ifndef LIGHTING_GLSL
#define LIGHTING_GLSL
#include "Shaders/Include/Common.glsl"

uniform vec3 _LightDirection;  // towards the sun
uniform vec3 _LightColor;      // these three are linear
uniform vec3 _AmbientSky;
uniform vec3 _AmbientGround;
uniform vec4 _FogColor;
uniform vec2 _Fog;  // density, start

uniform mat4 _WorldToShadow;
uniform vec3 _Shadow;  // strength, one texel in the map, one texel in metres
uniform sampler2DShadow _ShadowMap;

vec3 Ambient(vec3 normal) { return mix(_AmbientGround, _AmbientSky, normal.y * 0.5 + 0.5); }

// Fog grows evenly with depth, so it may be a varying even across a large triangle. FogCover makes it 0 to 1.
float FogThickness(float metres) { return _Fog.x * (metres - _Fog.y); }

float FogCover(float thickness) {
  float x = max(thickness, 0.0);
  return 1.0 - 1.0 / (1.0 + x + 0.6 * x * x);
}

float FogAmount(float metres) { return FogCover(FogThickness(metres)); }

// For the vertex stage. The point is lifted off its surface, so that the surface doesn't shadow itself.
vec3 ShadowPoint(vec3 world, vec3 normal) { return (_WorldToShadow * vec4(world + normal * _Shadow.z * 1.6, 1.0)).xyz; }

// 1 in the sun, 0 in full shadow. Shadows fade out at the rim of the map.
float Sunlight(vec3 point) {
#ifdef SHADOWS
#ifdef SOFT_SHADOWS
  vec3 reach = vec3(0.8, 0.35, 0.0) * _Shadow.y;
  vec3 across = vec3(-reach.y, reach.x, 0.0);
  float lit = smoothstep(0.0, 4.0, textureLod(_ShadowMap, point + reach, 0.0) + textureLod(_ShadowMap, point - reach, 0.0) +
                                   textureLod(_ShadowMap, point + across, 0.0) + textureLod(_ShadowMap, point - across, 0.0));
#else
  float lit = textureLod(_ShadowMap, point, 0.0);
#endif
  vec3 fromCentre = abs(point - 0.5);
  return mix(1.0, lit, _Shadow.x * clamp((0.5 - max(fromCentre.x, max(fromCentre.y, fromCentre.z))) * 16.0, 0.0, 1.0));
#else
  return 1.0;
#endif
}

#endif
