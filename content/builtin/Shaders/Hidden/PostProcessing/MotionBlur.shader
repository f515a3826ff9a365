// Smears each point along its way on the screen.
#include "Shaders/Include/Filter.glsl"

uniform mat4 _ToLastFrame;  // from this frame's clip space
#property vec2 _Smear       // the share of the way, the longest smear
uniform sampler2D _CameraDepthTexture;

#pass MotionBlur
#include "Shaders/Include/Fullscreen.glsl"
#fragment
const int Looks = 4;

void main() {
  vec4 last = _ToLastFrame * vec4(vec3(vUv, textureLod(_CameraDepthTexture, vUv, 0.0).r) * 2.0 - 1.0, 1.0);
  vec2 way = (last.xy / max(last.w, 1e-6) * 0.5 + 0.5 - vUv) * _Smear.x;
  way *= min(_Smear.y / max(length(way), 1e-6), 1.0);
  // Neighbours look at other places along it, which hides how few the looks are.
  float shift = fract(dot(gl_FragCoord.xy, vec2(0.754878, 0.569840)));
  vec4 sum = vec4(0.0);
  for (int i = 0; i < Looks; ++i) sum += Source(vUv + way * ((float(i) + shift) / float(Looks) - 0.5));
  fragColor = sum / float(Looks);
}
