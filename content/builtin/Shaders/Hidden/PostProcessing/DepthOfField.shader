// A small copy of the picture is blurred, and laid over the picture where that is out of focus.
#include "Shaders/Include/Filter.glsl"

#property vec4 _Focus
#property float _Radius  // of the widest blur, as a share of the picture's height
uniform sampler2D _CameraDepthTexture;

float BlurAt(vec2 uv) {
  float metres = max(EyeDepth(textureLod(_CameraDepthTexture, uv, 0.0).r), 1e-3);
  return min(max(_Focus.x + _Focus.y * metres, 0.0) + abs(_Focus.z + _Focus.w / metres), 1.0);
}

#pass Shrink
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = vec4(SourceAround(vUv, 0.75).rgb, BlurAt(vUv)); }

#pass Gather
#include "Shaders/Include/Fullscreen.glsl"
#fragment
const int Looks = 14;
const float GoldenAngle = 2.399963;

// Over a disc. What is sharp counts for little, so that it gets no halo.
void main() {
  vec4 middle = Source(vUv);
  vec2 reach = middle.a * _Radius * vec2(_TargetSize.y * _TargetSize.z, 1.0);
  vec4 sum = vec4(middle.rgb, 1.0) * (middle.a * middle.a + 1e-3);
  for (int i = 0; i < Looks; ++i) {
    float turn = float(i) * GoldenAngle;
    vec4 look = Source(vUv + reach * vec2(cos(turn), sin(turn)) * sqrt(float(i + 1) / float(Looks)));
    sum += vec4(look.rgb, 1.0) * look.a * look.a;
  }
  fragColor = vec4(sum.rgb / sum.a, 1.0);
}

#pass Lay
#blend Alpha
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = vec4(Source(vUv).rgb, smoothstep(0.05, 0.4, BlurAt(vUv))); }
