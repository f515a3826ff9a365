// Across a plane the stored depth changes evenly. Where it doesn't, there is a corner or an outline.
#include "Shaders/Include/Common.glsl"

#property vec4 _Color
#property float _FadeDistance
uniform sampler2D _CameraDepthTexture;

#pass InkLines
#blend Alpha
#cull Off
#depthTest Always
#depthWrite Off
varying vec2 vUv;
flat varying vec4 vScales;  // one texel; the depth of infinity; from a bend to the change of a slope
flat varying float vFade;

#vertex
void main() {
  float infinity = _CameraClip.y / (_CameraClip.y - _CameraClip.x);
  vUv = aUv;
  vScales = vec4(_TargetSize.zw, infinity, _TargetSize.y * _Projection[1][1] * 0.5);
  vFade = _CameraClip.x * infinity / _FadeDistance;
  gl_Position = vec4(aPosition, 1.0);
}

#fragment
// In proportion to 1 / distance.
float Nearness(vec2 texels) { return vScales.z - textureLod(_CameraDepthTexture, vUv + texels * vScales.xy, 0.0).r; }

void main() {
  float middle = Nearness(vec2(0.0));
  vec2 before = vec2(Nearness(vec2(-1.0, 0.0)), Nearness(vec2(0.0, -1.0)));
  vec2 after = vec2(Nearness(vec2(1.0, 0.0)), Nearness(vec2(0.0, 1.0)));
  vec2 bend = abs(before + after - 2.0 * middle);
  vec2 nearer = max(before, after);
  float metresByNearness = 1.0 / max(middle, max(nearer.x, nearer.y));
  float sharpness = max(bend.x, bend.y) * metresByNearness * vScales.w;
  float ink = 0.45 * clamp(sharpness - 1.0, 0.0, 1.0) + 0.55 * clamp(sharpness * 0.2 - 0.6, 0.0, 1.0);
  fragColor = vec4(_Color.rgb, _Color.a * ink * clamp(1.3 - 1.3 * vFade * metresByNearness, 0.0, 1.0));
}
