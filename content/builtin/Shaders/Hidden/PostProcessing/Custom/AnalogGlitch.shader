// Lines that jitter, a picture that jumps and shakes, and green that drifts aside.
#include "Shaders/Include/Filter.glsl"

#property vec2 _ScanLineJitter  // how far, and the threshold
#property vec2 _VerticalJump    // how much, and its time
#property float _HorizontalShake
#property vec2 _ColorDrift      // how far, and its phase

#pass AnalogGlitch
#include "Shaders/Include/Fullscreen.glsl"
#fragment
float Noise(float x) { return fract(sin(x * 12.9898 + fract(_Time.y) * 78.233) * 43758.5453) * 2.0 - 1.0; }
void main() {
  float jitter = Noise(floor(vUv.y * 240.0));
  jitter *= step(_ScanLineJitter.y, abs(jitter)) * _ScanLineJitter.x;
  vec2 uv = vec2(vUv.x + jitter + Noise(0.5) * 0.5 * _HorizontalShake, mix(vUv.y, fract(vUv.y + _VerticalJump.y), _VerticalJump.x));
  fragColor = Source(uv);
  fragColor.g = Source(uv + vec2(sin(uv.y + _ColorDrift.y) * _ColorDrift.x, 0.0)).g;
}
