// The glow of bright things, in linear light.
#include "Shaders/Include/Filter.glsl"

#property vec3 _Bloom  // threshold, the brightest that counts, the share of the smaller level

#pass KeepBright
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec3 light = clamp(ToLinear(SourceAround(vUv, 1.0).rgb), 0.0, _Bloom.y);
  float brightness = max(light.r, max(light.g, light.b));
  // A knee in place of an edge, so that nothing flickers as it crosses the threshold.
  float knee = _Bloom.x * 0.25 + 1e-4;
  float rising = clamp(brightness - _Bloom.x + knee, 0.0, 2.0 * knee);
  float excess = max(brightness - _Bloom.x, rising * rising / (4.0 * knee));
  fragColor = vec4(light * excess / max(brightness, 1e-4), 1.0);
}

#pass Shrink
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = mix(SourceAround(vUv, 1.25), Source(vUv), 0.25); }

#pass Grow
#blend Alpha
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = vec4(SourceAround(vUv, 0.75).rgb, _Bloom.z); }
