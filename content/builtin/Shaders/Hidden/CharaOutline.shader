// A character once more: as an ink line around it, and as a silhouette where something near the camera hides it.
#include "Shaders/Include/Common.glsl"

uniform float _Camera_FOV;

#pass Line
#cull Front
#vertex
void main() {
  vec3 world = WorldPosition();
  float width = min(distance(world, _CameraPosition), 8.0) * _Camera_FOV * 0.00004;
  gl_Position = ClipPosition(world + WorldNormal() * width);
}
#fragment
void main() { fragColor = vec4(0.11, 0.08, 0.2, 1.0); }

// It is moved towards the camera, so that its own limbs don't count as cover. Far ones are left out: they would
// give enemies away.
#pass Silhouette
#depthTest Greater
#depthWrite Off
#vertex
void main() {
  vec3 world = WorldPosition();
  gl_Position = ClipPosition(world + normalize(_CameraPosition - world) * 1.2);
  if (distance(aModel[3].xyz, _CameraPosition) > 6.0) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
}
#fragment
void main() {
  if (fract((gl_FragCoord.x + gl_FragCoord.y) / 6.0) > 0.5) discard;
  fragColor = vec4(0.85, 0.9, 1.0, 1.0);
}
