// A Gaussian blur, one axis at a time. _Parameter.x is its spread, in texels of the shrunken picture.
#include "Shaders/Include/Filter.glsl"

#property vec4 _Parameter

// Nine weights in five looks: the filter blends each pair.
vec4 Gaussian(vec2 uv, vec2 axis) {
  vec2 stride = axis * _MainTex_TexelSize.xy * _Parameter.x * 0.5;
  return Source(uv) * 0.227027 + (Source(uv + stride * 1.384615) + Source(uv - stride * 1.384615)) * 0.316216 +
         (Source(uv + stride * 3.230769) + Source(uv - stride * 3.230769)) * 0.070270;
}

#pass Shrink
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = SourceAround(vUv, 0.25 * _MainTex_TexelSize.z * _TargetSize.z); }

#pass Vertical
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = Gaussian(vUv, vec2(0.0, 1.0)); }

#pass Horizontal
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = Gaussian(vUv, vec2(1.0, 0.0)); }
