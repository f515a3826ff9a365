// A force field: clear in the middle, with a bold rim and bands that run upwards.
#include "Shaders/Include/Common.glsl"

#queue Transparent
#property vec4 _Color "#ffffff"
#property vec4 _TintColor "#ffffff"

#pass Forward
#blend Alpha
#cull Off
#depthWrite Off
varying vec2 vFacingAndBand;
varying vec3 vFromCamera;
flat varying vec4 vColor;

#vertex
void main() {
  vec3 world = WorldPosition();
  vec3 toCamera = _CameraClip.z > 0.5 ? vec3(_View[0].z, _View[1].z, _View[2].z) : normalize(_CameraPosition - world);
  vFacingAndBand = vec2(dot(WorldNormal(), toCamera), aPosition.y * 7.0 - fract(_Time.x * 0.8));
  vFromCamera = world - _CameraPosition;
  vColor = _Color * _TintColor;
  gl_Position = ClipPosition(world);
}

#fragment
void main() {
  float facing = abs(vFacingAndBand.x);
  float alpha = 0.08 + 0.14 * step(0.8, fract(vFacingAndBand.y)) + 0.16 * step(facing, 0.55) + 0.5 * step(facing, 0.33);
  // A camera that passes through it would see nothing but the rim.
  alpha *= smoothstep(0.5, 2.5, length(vFromCamera));
  fragColor = vec4(mix(vColor.rgb, vec3(1.0), step(facing, 0.2)), alpha * vColor.a);
}
