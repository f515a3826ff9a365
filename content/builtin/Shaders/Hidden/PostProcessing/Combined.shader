// All effects that need few looks at the picture, in one pass. Each is compiled in by its keyword.
#include "Shaders/Include/Filter.glsl"

#property vec4 _Distortion  // strength along x and y, centre
#property float _DistortionScale
#property float _Aberration
#property sampler2D _Glow
#property vec3 _GlowColor
uniform mat4 _ColorMatrix;
#property float _Contrast
#property vec4 _SplitShadows  // with the balance
#property vec3 _SplitHighlights
#property vec3 _Shadows
#property vec3 _Midtones
#property vec3 _Highlights
#property vec3 _Lift
#property vec3 _InverseGamma
#property vec3 _Gain
#property sampler2D _Curves
uniform vec4 _Curves_TexelSize;
#property sampler2D _Lookup
uniform vec4 _Lookup_TexelSize;
#property float _LookupContribution
#property vec4 _Vignette       // strength along x and y, centre
#property vec4 _VignetteColor  // with the smoothness
#property vec3 _Grain          // intensity, response, pattern

#pass Combined
#include "Shaders/Include/Fullscreen.glsl"
#fragment
const float MiddleGrey = 0.46;

// The corners stay where they are.
vec2 Distorted(vec2 uv) {
  vec2 away = (uv - _Distortion.zw) / _DistortionScale;
  return _Distortion.zw + away * (1.0 + _Distortion.xy * (dot(away, away) - 0.5));
}

vec4 WithFringes(vec2 uv) {
  vec2 away = uv * 2.0 - 1.0;
  vec2 shift = away * dot(away, away) * _Aberration * -0.012;
  vec4 middle = Source(uv + shift);
  return vec4(Source(uv).r, middle.g, Source(uv + shift * 2.0).b, middle.a);
}

vec3 SoftLight(vec3 color, vec3 tint) { return color + (2.0 * tint - 1.0) * color * max(1.0 - color, 0.0); }

vec3 SplitToned(vec3 color) {
  float bright = clamp(Luminance(color) + _SplitShadows.a, 0.0, 1.0);
  return SoftLight(color, mix(_SplitShadows.rgb, _SplitHighlights, bright));
}

vec3 Toned(vec3 color) {
  float brightness = Luminance(color);
  vec3 darker = mix(_Shadows, _Midtones, smoothstep(0.0, 0.5, brightness));
  return color * mix(darker, _Highlights, smoothstep(0.6, 1.0, brightness));
}

vec3 Curved(vec3 color) {
  vec3 at = (color * (_Curves_TexelSize.z - 1.0) + 0.5) * _Curves_TexelSize.x;
  return vec3(textureLod(_Curves, at.rr, 0.0).r, textureLod(_Curves, at.gg, 0.0).g, textureLod(_Curves, at.bb, 0.0).b);
}

vec3 LookedUp(vec3 color) {
  float side = _Lookup_TexelSize.w;
  vec3 at = clamp(color, 0.0, 1.0) * (side - 1.0);
  vec2 uv = (at.rg + 0.5 + vec2(floor(at.b) * side, 0.0)) * _Lookup_TexelSize.xy;
  vec2 nextSquare = vec2(_Lookup_TexelSize.y, 0.0);
  return mix(textureLod(_Lookup, uv, 0.0).rgb, textureLod(_Lookup, uv + nextSquare, 0.0).rgb, fract(at.b));
}

vec3 Vignetted(vec3 color, vec2 uv) {
  vec2 away = (uv - _Vignette.zw) * _Vignette.xy * 3.0;
  float covered = smoothstep(1.0 - _VignetteColor.a, 1.0 + _VignetteColor.a, length(away));
  return color * mix(vec3(1.0), _VignetteColor.rgb, covered);
}

// From -0.5 to 0.5.
float Noise() {
  vec3 mixed = fract(vec3(gl_FragCoord.xy + _Grain.z * 17.0, _Grain.z) * 0.1031);
  mixed += dot(mixed, mixed.zyx + 31.32);
  return fract((mixed.x + mixed.y) * mixed.z) - 0.5;
}

void main() {
  vec2 uv = vUv;
#ifdef DISTORTION
  uv = Distorted(uv);
#endif
#ifdef ABERRATION
  vec4 source = WithFringes(uv);
#else
  vec4 source = Source(uv);
#endif
  vec3 color = source.rgb;

#if defined(BLOOM) || defined(COLOR_MATRIX)
  color = ToLinear(color);
#ifdef BLOOM
  color += textureLod(_Glow, uv, 0.0).rgb * _GlowColor;
#endif
#ifdef COLOR_MATRIX
  color = mat3(_ColorMatrix) * color;
#endif
  color = (ToDisplay(clamp(color, 0.0, 1.0)) - MiddleGrey) * _Contrast + MiddleGrey;
#endif

#ifdef SPLIT_TONING
  color = SplitToned(color);
#endif
#ifdef TONES
  color = Toned(color);
#endif
#ifdef LIFT_GAMMA_GAIN
  color = pow(max(color * _Gain + _Lift * (1.0 - color), 1e-6), _InverseGamma);
#endif
#ifdef CURVES
  color = Curved(color);
#endif
#ifdef LOOKUP
  color = mix(color, LookedUp(color), _LookupContribution);
#endif
#ifdef VIGNETTE
  color = Vignetted(color, uv);
#endif
#ifdef GRAIN
  color += color * Noise() * _Grain.x * (1.0 - _Grain.y * min(Luminance(color), 1.0));
#endif
  fragColor = vec4(color, source.a);
}
