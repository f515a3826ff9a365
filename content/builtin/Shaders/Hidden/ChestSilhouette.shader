// A line around a chest, also through walls, but not over the player's own figure. The shape is marked in the stencil,
// four shifted copies of it are drawn outside the mark, and the mark is taken away again.
#include "Shaders/Include/Common.glsl"

#define FIGURE_DEPTH 6.0  // metres from the camera to the far side of the figure that it follows
#property vec4 _SilhouetteColor "#ffd23f"
#property vec4 _SilhouetteParam [0.003, 0, 0, 1]  // x: a line of width 1, as a share of the screen; w: the line's width

#pass Mark
#colorWrite Off
#depthTest Always
#depthWrite Off
#stencil Always Replace 128
#vertex
void main() { gl_Position = ClipPosition(WorldPosition()); }
#fragment
void main() {}

#pass Line
#depthWrite Off
#stencil NotEqual Keep 128
#vertex
void main() {
  gl_Position = ClipPosition(WorldPosition());
  vec2 corner = vec2(gl_InstanceID & 1, (gl_InstanceID >> 1) & 1) * 2.0 - 1.0;
  float pixels = ceil(_SilhouetteParam.x * _SilhouetteParam.w * max(_TargetSize.x, _TargetSize.y));
  gl_Position.xy += corner * pixels * 2.0 * _TargetSize.zw * gl_Position.w;

  // Everything hides the line that is as near as the player's own figure.
  float near = _CameraClip.x, far = _CameraClip.y;
  float depth = _CameraClip.z > 0.5 ? 0.0 : far * (FIGURE_DEPTH - near) / (FIGURE_DEPTH * (far - near));
  gl_Position.z = (depth * 2.0 - 1.0) * gl_Position.w;
}
#fragment
void main() { fragColor = vec4(_SilhouetteColor.rgb, 1.0); }

#pass Unmark
#colorWrite Off
#depthTest Always
#depthWrite Off
#stencil Always Replace 0
#vertex
void main() { gl_Position = ClipPosition(WorldPosition()); }
#fragment
void main() {}
