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

#pass Forward
varying vec4 vColor;
varying vec4 vNormalAndFog;
varying vec3 vShadowPoint;
varying vec2 vUv;
varying vec3 vToCamera;

#vertex
void main() {
  vec3 world = WorldPosition();
  vec3 normal = WorldNormal();
  vColor = vec4(aColor.rgb * _Color.rgb, 1.0 - aColor.a);
  vToCamera = _CameraPosition - world;
  vNormalAndFog = vec4(normal, FogAmount(length(vToCamera)));
  vShadowPoint = ShadowPoint(world, normal);
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  gl_Position = ClipPosition(world);
}

#fragment
void main() {
  vec4 surface = vec4(vColor.rgb, _Color.a);
#if defined(TEXTURE) || defined(CUTOUT)
  surface *= texture(_MainTex, vUv);
#endif
#ifdef CUTOUT
  if (surface.a < _Cutoff) discard;
#endif

  vec3 normal = normalize(vNormalAndFog.xyz);
  float facing = dot(normal, _LightDirection);
  float band = 0.72 * smoothstep(0.04, 0.1, facing) + 0.28 * smoothstep(0.5, 0.56, facing);
  float sun = band * Sunlight(vShadowPoint);
  vec3 linear = ToLinear(surface.rgb) * mix(Ambient(normal) + _LightColor * sun, vec3(_Glow), vColor.a);

#ifdef SHINE
  vec3 toCamera = normalize(vToCamera);
  float rim = 1.0 - smoothstep(_RimWidth - 0.06, _RimWidth, dot(normal, toCamera));
  linear += ToLinear(_RimColor.rgb) * (_RimColor.a * rim * (0.12 + 0.5 * sun));
  linear += _LightColor * (_Highlight * sun * smoothstep(0.972, 0.98, dot(normal, normalize(toCamera + _LightDirection))));
#endif

  vec3 color = mix(ToDisplay(linear) + _EmissionColor.rgb, _FlashColor.rgb, _FlashColor.a);
  fragColor = vec4(mix(color, _FogColor.rgb, vNormalAndFog.w), surface.a);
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
