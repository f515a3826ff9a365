// For a Projector: draws the far side of its box, and paints the points of the picture that lie within.
#include "Shaders/Include/Common.glsl"

#queue Decal
#property vec4 _Color "#ffffff"
#property float _Additive 0
#property sampler2D _MainTex
#property float _LeastFacing 0.3  // the cosine of the steepest slope that takes paint
uniform sampler2D _CameraDepthTexture;

#pass Forward
#blend Premultiplied
#cull Front
#depthTest GreaterEqual
#depthWrite Off
flat varying mat4 vClipToBox;

#vertex
void main() {
  vClipToBox = inverse(aModel) * _InverseViewProjection;
  gl_Position = ClipPosition(WorldPosition());
}

#fragment
void main() {
  float depth = texelFetch(_CameraDepthTexture, ivec2(gl_FragCoord.xy), 0).r;
  vec4 projected = vClipToBox * vec4(vec3(ScreenUv(), depth) * 2.0 - 1.0, 1.0);
  vec3 point = projected.xyz / projected.w;
  vec4 texel = textureLod(_MainTex, point.xy + 0.5, 0.0) * _Color;

  vec3 margin = 0.5 - abs(point);
  float inside = step(0.0, min(margin.x, margin.y)) * clamp(margin.z * 10.0, 0.0, 1.0);
  float facing = abs(normalize(cross(dFdx(point), dFdy(point))).z);
  float alpha = texel.a * inside * smoothstep(_LeastFacing, _LeastFacing + 0.15, facing);
  fragColor = alpha > 0.0 ? vec4(texel.rgb, 1.0 - _Additive) * alpha : vec4(0.0);
}
