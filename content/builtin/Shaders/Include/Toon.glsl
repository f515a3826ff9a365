// The passes of the comic look: two bands of sunlight with a crisp edge, coloured shade, a rim, a hard highlight and
// emission. Colour is _Color times the vertices' colours; a vertex whose alpha is below 1 glows by itself.
// Keywords, each of which costs time: TEXTURE (_MainTex), CUTOUT (by its alpha), SHINE (rim and highlight).
#include "Shaders/Include/Lighting.glsl"

#property vec4 _Color "#ffffff"
#property sampler2D _MainTex
#property vec4 _MainTex_ST [1, 1, 0, 0]
#property float _Cutoff 0.5
#property vec4 _EmissionColor "#000000"
#property float _Glow 1.25              // the brightness of glowing vertices
#property vec4 _RimColor "#fff2d899"    // alpha is its strength
#property float _RimWidth 0.3
#property float _Highlight 0.0
#property vec4 _FlashColor "#ffffff00"  // lies over everything, by its alpha: for hits

// Each vertex works out its colour in the shade and in the sun, and a pixel only chooses between the two.
#pass Forward
varying vec4 vShadeAndFog;
varying vec4 vSunAndFacing;
varying vec3 vShadowPoint;
varying vec2 vUv;
varying vec3 vAdded;  // emission and flash, which a texture doesn't darken
varying vec2 vShine;  // how squarely it faces the camera, and mirrors the sun

#if defined(TEXTURE) || defined(CUTOUT)
#define SAMPLES
#endif

#vertex
vec3 Lit(vec3 light) {
  vec3 color = ToDisplay(ToLinear(aColor.rgb * _Color.rgb) * mix(vec3(_Glow), light, aColor.a)) * (1.0 - _FlashColor.a);
#ifdef SAMPLES
  return color;
#else
  return color + vAdded;
#endif
}

void main() {
  vec3 world = WorldPosition();
  vec3 normal = WorldNormal();
  vec3 toCamera = normalize(_CameraPosition - world);
  gl_Position = ClipPosition(world);
  vAdded = mix(_EmissionColor.rgb, _FlashColor.rgb, _FlashColor.a);
#ifdef STAGE
  vAdded += _StageColorOffset.rgb;
#endif
  vShadeAndFog = vec4(Lit(Ambient(normal)), FogThickness(gl_Position.w));
  vSunAndFacing = vec4(Lit(Ambient(normal) + _LightColor), dot(normal, _LightDirection));
  vShadowPoint = ShadowPoint(world, normal);
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  vShine = vec2(dot(normal, toCamera), dot(normal, normalize(toCamera + _LightDirection)));
}

#fragment
void main() {
  float facing = vSunAndFacing.w;
  float sun = (0.76 * smoothstep(0.04, 0.1, facing) + 0.24 * smoothstep(0.52, 0.57, facing)) * Sunlight(vShadowPoint);
  vec4 color = vec4(mix(vShadeAndFog.rgb, vSunAndFacing.rgb, sun), _Color.a);
#ifdef SAMPLES
  color = color * texture(_MainTex, vUv) + vec4(vAdded, 0.0);
#endif
#ifdef CUTOUT
  if (color.a < _Cutoff) discard;
#endif
#ifdef SHINE
  float rim = 1.0 - smoothstep(_RimWidth - 0.06, _RimWidth, vShine.x);
  color.rgb += _RimColor.rgb * (_RimColor.a * rim * (0.25 + 0.4 * sun)) + _Highlight * sun * smoothstep(0.95, 0.96, vShine.y);
#endif
  fragColor = vec4(mix(color.rgb, _FogColor.rgb, FogCover(vShadeAndFog.w)), color.a);
}

#pass ShadowCaster
#colorWrite Off
#depthOffset 2
varying vec2 vUv;

#vertex
void main() {
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  gl_Position = ClipPosition(WorldPosition());
}

#fragment
void main() {
#ifdef CUTOUT
  if (texture(_MainTex, vUv).a * _Color.a < _Cutoff) discard;
#endif
}

// Never drawn itself: it tells the outline passes that they may draw this renderer.
#pass Chara_Dummy
#vertex
void main() { gl_Position = ClipPosition(WorldPosition()); }
#fragment
void main() {}
