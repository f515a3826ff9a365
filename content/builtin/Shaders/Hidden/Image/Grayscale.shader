// A frozen picture turns grey and fades.
#include "Shaders/Include/Filter.glsl"

#property float _ProgressRate
#property float _Blend

#pass Grayscale
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec3 color = Source(vUv).rgb;
  fragColor = vec4(mix(color, vec3(Luminance(color)), mix(_Blend, 1.0, _ProgressRate)), 1.0 - _ProgressRate * _ProgressRate);
}
