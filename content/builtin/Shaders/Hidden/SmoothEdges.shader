// Anti-aliasing of a finished picture: it blurs along an edge and not across it, so only the steps soften. Five
// unfiltered looks cost the processor less than two filtered ones.
#property sampler2D _MainTex
uniform vec4 _MainTex_TexelSize;

#pass SmoothEdges
#include "Shaders/Include/Fullscreen.glsl"
#fragment
float Difference(vec4 a, vec4 b) { return dot(abs(a.rgb - b.rgb), vec3(0.3, 0.55, 0.15)); }

void main() {
  ivec2 here = ivec2(vUv * _MainTex_TexelSize.zw);
  ivec2 before = max(here - 1, 0);
  ivec2 after = min(here + 1, ivec2(_MainTex_TexelSize.zw) - 1);
  vec4 middle = texelFetch(_MainTex, here, 0);
  vec4 left = texelFetch(_MainTex, ivec2(before.x, here.y), 0);
  vec4 right = texelFetch(_MainTex, ivec2(after.x, here.y), 0);
  vec4 below = texelFetch(_MainTex, ivec2(here.x, before.y), 0);
  vec4 above = texelFetch(_MainTex, ivec2(here.x, after.y), 0);

  vec2 contrast = vec2(Difference(left, middle) + Difference(right, middle),
                       Difference(below, middle) + Difference(above, middle));
  vec4 along = mix(left + right, below + above, contrast.x / (contrast.x + contrast.y + 1e-5)) * 0.5;
  fragColor = mix(middle, along, 0.62);
}
