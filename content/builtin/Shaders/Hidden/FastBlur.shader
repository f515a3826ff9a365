// Blurs the outline mask: a copy, then a wide and a cheap kernel, each downwards and across.
#include "Shaders/Include/Filter.glsl"

#property vec2 _Parameter

vec4 Pair(vec2 uv, vec2 way) {
  vec2 reach = way * _Parameter.x * _MainTex_TexelSize.xy;
  return Source(uv + reach) + Source(uv - reach);
}
vec4 Wide(vec2 uv, vec2 way) { return Source(uv) * 0.3 + Pair(uv, way * 0.5) * 0.23 + Pair(uv, way) * 0.12; }
vec4 Cheap(vec2 uv, vec2 way) { return Source(uv) * 0.4 + Pair(uv, way * 0.7) * 0.3; }

#pass Shrink
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = vec4(Source(vUv).rgb, step(4.0 / 255.0, Source(vUv).a)); }

#pass WideDown
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = Wide(vUv, vec2(0.0, 1.0)); }

#pass WideAcross
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = Wide(vUv, vec2(1.0, 0.0)); }

#pass CheapDown
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = Cheap(vUv, vec2(0.0, 1.0)); }

#pass CheapAcross
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = Cheap(vUv, vec2(1.0, 0.0)); }
