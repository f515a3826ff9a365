// Across a plane the stored depth changes evenly. Where it doesn't, there is a corner or an outline.
#include "Shaders/Include/Common.glsl"

#property vec4 _Color
#property float _FadeDistance
uniform sampler2D _CameraDepthTexture;

#pass InkLines
#blend Alpha
#include "Shaders/Include/Fullscreen.glsl"
#fragment
// In proportion to 1 / distance.
float Nearness(vec2 texels) {
  float depth = textureLod(_CameraDepthTexture, vUv + texels * _TargetSize.zw, 0.0).r;
  return _CameraClip.y - depth * (_CameraClip.y - _CameraClip.x);
}

void main() {
  float middle = Nearness(vec2(0.0));
  vec2 before = vec2(Nearness(vec2(-1.0, 0.0)), Nearness(vec2(0.0, -1.0)));
  vec2 after = vec2(Nearness(vec2(1.0, 0.0)), Nearness(vec2(0.0, 1.0)));
  vec2 bend = abs(before + after - 2.0 * middle);
  // As the change of a slope, whatever the lens and the size of the picture.
  float sharpness = max(bend.x, bend.y) / middle * _TargetSize.y * _Projection[1][1] * 0.5;
  float metres = _CameraClip.x * _CameraClip.y / max(middle, max(max(before.x, before.y), max(after.x, after.y)));
  float ink = 0.45 * smoothstep(0.7, 1.6, sharpness) + 0.55 * smoothstep(3.0, 9.0, sharpness);
  fragColor = vec4(_Color.rgb, _Color.a * ink * (1.0 - smoothstep(_FadeDistance * 0.2, _FadeDistance, metres)));
}
