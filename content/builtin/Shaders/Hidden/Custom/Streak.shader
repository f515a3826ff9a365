// Horizontal streaks from bright things, then a grading of the picture.
#include "Shaders/Include/Filter.glsl"

#property float _Threshold
#property float _Stretch
#property float _Intensity
#property float _Exposure
#property float _Saturation
#property vec4 _Color
#property vec3 _Lift
#property vec3 _InvGamma
#property vec3 _Gain
#property sampler2D _HighTex

#pass Prefilter
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec3 color = Source(vUv).rgb;
  float brightest = max(color.r, max(color.g, color.b));
  fragColor = vec4(color * max(brightest - _Threshold, 0.0) / max(brightest, 0.0001), 1.0);
}

#pass Downsample
#include "Shaders/Include/Fullscreen.glsl"
#fragment
vec4 Beside(float texels) { return Source(vUv + vec2(texels * _MainTex_TexelSize.x, 0.0)); }
void main() { fragColor = (Beside(-5.0) + Beside(-3.0) + Beside(-1.0) + Beside(1.0) + Beside(3.0) + Beside(5.0)) / 6.0; }

#pass Upsample
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = mix(texture(_HighTex, vUv), Source(vUv), _Stretch); }

#pass Composition
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec3 light = (ToLinear(texture(_HighTex, vUv).rgb) + Source(vUv).rgb * _Color.rgb * _Intensity * 5.0) * exp2(_Exposure);
  light = mix(vec3(Luminance(light)), light, 1.0 + _Saturation);
  fragColor = vec4(ToDisplay(pow(max(light * _Gain + _Lift, 0.0), _InvGamma)), 1.0);
}
