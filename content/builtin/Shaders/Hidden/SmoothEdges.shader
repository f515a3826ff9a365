// Anti-aliasing of a finished picture: where brightness jumps, it blurs along the edge and not across it.
#include "Shaders/Include/Common.glsl"

#property sampler2D _MainTex
uniform vec4 _MainTex_TexelSize;

#pass SmoothEdges
#include "Shaders/Include/Fullscreen.glsl"
#fragment
const float LeastContrast = 0.05;
const float LongestReach = 3.0;

vec4 At(vec2 texels) { return textureLod(_MainTex, vUv + texels * _MainTex_TexelSize.xy, 0.0); }

void main() {
  vec4 middle = At(vec2(0.0));
  // Each lies between four pixels, and is their mean.
  vec4 corners = vec4(Luminance(At(vec2(-0.5, -0.5)).rgb), Luminance(At(vec2(0.5, -0.5)).rgb),
                      Luminance(At(vec2(-0.5, 0.5)).rgb), Luminance(At(vec2(0.5, 0.5)).rgb));
  vec2 slope = vec2(dot(corners, vec4(-1.0, 1.0, -1.0, 1.0)), dot(corners, vec4(-1.0, -1.0, 1.0, 1.0)));
  vec2 steepness = abs(slope);
  float contrast = max(steepness.x, steepness.y);
  // The closer an edge runs to an axis, the longer are its steps.
  vec2 along = vec2(-slope.y, slope.x) / max(min(steepness.x, steepness.y), contrast / LongestReach + 1e-5);
  vec4 smoothed = (At(along * 0.42) + At(along * -0.42)) * 0.375 + middle * 0.25;
  fragColor = mix(middle, smoothed, smoothstep(LeastContrast, LeastContrast * 2.0, contrast));
}
