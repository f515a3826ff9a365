// A graphic with a round hole, whose centre and radius are in the screen's pixels, and whose rim has a colour.
#include "Shaders/Include/Common.glsl"

#queue Overlay
#property float _CenterX 0
#property float _CenterY 0
#property float _Radius 0
#property vec4 _RimColor "#ffffff"

#pass Forward
#blend Alpha
#cull Off
#depthTest Always
#depthWrite Off
varying vec4 vColor;

#vertex
void main() {
  vColor = aColor;
  gl_Position = ClipPosition(WorldPosition());
}

#fragment
void main() {
  float outside = distance(gl_FragCoord.xy, vec2(_CenterX, _CenterY)) - _Radius;
  float rim = clamp(_Radius * 0.06 - outside, 0.0, 1.0);
  fragColor = vec4(mix(vColor.rgb, _RimColor.rgb, rim), vColor.a * clamp(outside + 1.0, 0.0, 1.0));
}
