// The passes of the team outlines, by the numbers that OutlineFx uses. The mask, _SecondaryTex, holds a shape in its
// line's colour, with the line's width in the alpha. An excluder is black, with an alpha below every width.
#include "Shaders/Include/Common.glsl"

#property sampler2D _MainTex
#property sampler2D _SecondaryTex
#property sampler2D _NoiseTex
#property vec4 _OutlineColor
#property vec4 _BlendOutlineColor
#property float _BlendRate
#property float _SilhouettelineWidth
#property float _ControlValue
#property float _Fill
uniform sampler2D _CameraDepthTexture;
#define WIDTH_STEP (8.0 / 255.0)

#pass Composite
#blend Premultiplied
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec4 glow = texture(_MainTex, vUv);
  fragColor = glow * min(2.0, 1.0 / max(glow.a, 0.001)) * _ControlValue;
}

#pass CutoutComposite
#blend Alpha
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  vec4 glow = texture(_MainTex, vUv);
  fragColor = vec4(glow.rgb / max(glow.a, 0.001), step(0.3 - 0.2 * texture(_NoiseTex, vUv * 8.0).r, glow.a) * _ControlValue);
}

#pass Occlusion
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  float mark = texture(_SecondaryTex, vUv).a;
  fragColor = texture(_MainTex, vUv) * (mark == 0.0 ? 1.0 : _Fill * step(0.5 * WIDTH_STEP, mark));
}

#pass Excluder
#depthTest Always
#depthWrite Off
#vertex
void main() { gl_Position = ClipPosition(WorldPosition()); }
#fragment
void main() { fragColor = vec4(0.0, 0.0, 0.0, 0.25 * WIDTH_STEP); }

#pass Normal
#define LINE_COLOR _OutlineColor.rgb
#include "Shaders/Include/OutlineShape.glsl"

#pass Blend
#define LINE_COLOR mix(_OutlineColor.rgb, _BlendOutlineColor.rgb, _BlendRate)
#include "Shaders/Include/OutlineShape.glsl"

#pass Blink
#define LINE_COLOR _OutlineColor.rgb
#define LINE_SHOWS step(0.3, fract(_Time.y * 1.5))
#include "Shaders/Include/OutlineShape.glsl"

// Drawn over patches of the screen; each looks for the shapes of one width.
#pass SolidLine
#blend Alpha
#cull Off
#depthTest Always
#depthWrite Off
varying vec2 vUv;
flat varying vec4 vReach;  // the width in the mask's coordinates; the alpha that marks it; the line's strength
#vertex
void main() {
  vUv = aUv;
  vReach = vec4(aExtra.xy, aExtra.z * WIDTH_STEP, _ControlValue);
  gl_Position = vec4(aPosition, 1.0);
}
#fragment
vec4 Shape(float x, float y) {
  vec4 texel = textureLod(_SecondaryTex, vUv + vec2(x, y) * vReach.xy, 0.0);
  return vec4(texel.rgb, 1.0) * step(abs(texel.a - vReach.z), 0.5 * WIDTH_STEP);
}
void main() {
  vec4 around = Shape(1.0, 0.0) + Shape(-1.0, 0.0) + Shape(0.5, 0.87) + Shape(-0.5, 0.87) + Shape(0.5, -0.87) + Shape(-0.5, -0.87);
  float mark = textureLod(_SecondaryTex, vUv, 0.0).a;
  float shows = mark == 0.0 ? 1.0 : _Fill * step(0.5 * WIDTH_STEP, mark);
  fragColor = vec4(around.rgb / max(around.a, 1.0), min(around.a, 1.0) * shows * vReach.w);
}
