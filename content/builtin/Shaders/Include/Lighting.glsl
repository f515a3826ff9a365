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

float FogAmount(float metres) { return 1.0 - exp(-_Fog.x * max(metres - _Fog.y, 0.0)); }

// For the vertex stage. The point is lifted off its surface, so that the surface doesn't shadow itself.
vec3 ShadowPoint(vec3 world, vec3 normal) { return (_WorldToShadow * vec4(world + normal * _Shadow.z * 1.6, 1.0)).xyz; }

// 1 in the sun, 0 in full shadow. Four filtered looks make a soft edge; shadows fade out at the rim of the map.
float Sunlight(vec3 point) {
  vec2 fromCentre = abs(point.xy - 0.5);
  float strength = _Shadow.x * clamp((0.5 - max(fromCentre.x, fromCentre.y)) * 16.0, 0.0, 1.0) * step(point.z, 1.0);
  if (strength <= 0.0) return 1.0;
  vec3 reach = vec3(0.9, 0.4, 0.0) * _Shadow.y;
  vec3 across = vec3(-reach.y, reach.x, 0.0);
  float lit = textureLod(_ShadowMap, point + reach, 0.0) + textureLod(_ShadowMap, point - reach, 0.0) +
              textureLod(_ShadowMap, point + across, 0.0) + textureLod(_ShadowMap, point - across, 0.0);
  return mix(1.0, smoothstep(0.0, 4.0, lit), strength);
}

#endif
