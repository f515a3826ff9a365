// A frozen picture ripples and fades.
#include "Shaders/Include/Filter.glsl"

#property float _ProgressRate
#property float _Intensity

#pass Distorting
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec2 wave = sin(vUv.yx * 24.0 + _ProgressRate * 12.0) * _Intensity * _MainTex_TexelSize.xy * _ProgressRate;
  fragColor = vec4(Source(vUv + wave).rgb, 1.0 - _ProgressRate);
}
