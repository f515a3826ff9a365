// The comic look for things that take damage: as _BrokenRatio rises from 0 to 1, cracks spread and soot darkens them.
#include "Shaders/Include/Lighting.glsl"

#property vec4 _Color "#ffffff"  // only its alpha counts, while the thing is seen through
#property float _BrokenRatio 0.0
#property float _CrackDensity 1.3  // cracks to a metre

#pass Forward
varying vec4 vShadeAndFog;
varying vec4 vSunAndFacing;
varying vec4 vPlaceAndDamage;
varying vec3 vShadowPoint;

#vertex
vec3 Lit(vec3 light) {
  float soot = 1.0 - 0.7 * _BrokenRatio * _BrokenRatio;
  return ToDisplay(ToLinear(aColor.rgb) * mix(vec3(1.25), light, aColor.a) * soot);
}

void main() {
  vec3 world = WorldPosition();
  vec3 normal = WorldNormal();
  gl_Position = ClipPosition(world);
  vShadeAndFog = vec4(Lit(Ambient(normal)), FogThickness(gl_Position.w));
  vSunAndFacing = vec4(Lit(Ambient(normal) + _LightColor), dot(normal, _LightDirection));
  vPlaceAndDamage = vec4(aPosition * _CrackDensity, _BrokenRatio);
  vShadowPoint = ShadowPoint(world, normal);
}

#fragment
vec3 Zigzag(vec3 x) { return abs(fract(x) - 0.5); }

void main() {
  float facing = vSunAndFacing.w;
  float sun = (0.76 * smoothstep(0.04, 0.1, facing) + 0.24 * smoothstep(0.52, 0.57, facing)) * Sunlight(vShadowPoint);
  vec3 color = mix(vShadeAndFog.rgb, vSunAndFacing.rgb, sun);

  // Three families of slanted, jagged planes. Each shows only in patches, which grow with the damage.
  vec3 place = vPlaceAndDamage.xyz;
  vec3 away = Zigzag(place + 0.6 * place.yzx + 0.5 * Zigzag(place.zxy * 1.7 + place.yzx * 2.3));
  vec3 width = 0.14 * (vPlaceAndDamage.w - 2.0 * Zigzag(place.yzx * 0.43 + place.zxy * 0.31));
  if (any(lessThan(away, min(width, 0.04)))) color = vec3(0.11, 0.08, 0.2);
  fragColor = vec4(mix(color, _FogColor.rgb, FogCover(vShadeAndFog.w)), _Color.a);
}

#pass ShadowCaster
#colorWrite Off
#depthOffset 2

#vertex
void main() { gl_Position = ClipPosition(WorldPosition()); }

#fragment
void main() {}
