// A frozen picture burns away in growing dots, with a glowing edge.
#include "Shaders/Include/Filter.glsl"

#property float _ProgressRate
#property sampler2D _NoiseTex
#property float _ScrollSpeed
#property float _EmissionSize
#property vec4 _EmissionColor

#pass Dissolve
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  float noise = texture(_NoiseTex, vUv + vec2(0.0, _ScrollSpeed * _ProgressRate)).r;
  float dots = length(fract(vUv * _MainTex_TexelSize.zw * _MainTex_TexelSize.y * 24.0) - 0.5) * 1.41;
  float left = (dots * 0.5 + vUv.y * 0.5) * noise + _EmissionSize - _ProgressRate * (1.0 + _EmissionSize);
  fragColor = vec4(left < _EmissionSize ? _EmissionColor.rgb : Source(vUv).rgb, step(0.0001, left));
}
