// A line around a chest, also through walls. The shape is marked in the stencil, a larger one is drawn around the
// mark, and the mark is taken away again.
#include "Shaders/Include/Common.glsl"

#property vec4 _SilhouetteColor "#ffd23f"
#property vec4 _SilhouetteParam [0, 0.5, 0, 1]  // the mesh's centre, and the line's width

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
#depthTest Always
#depthWrite Off
#stencil NotEqual Keep 128
#vertex
void main() {
  gl_Position = ClipPosition(WorldPosition());
  vec4 centre = ClipPosition((aModel * vec4(_SilhouetteParam.xyz, 1.0)).xyz);
  vec2 outwards = (gl_Position.xy / gl_Position.w - centre.xy / centre.w) * _TargetSize.xy;
  float pixels = 0.004 * _SilhouetteParam.w * max(_TargetSize.x, _TargetSize.y);
  gl_Position.xy += outwards / max(length(outwards), 0.001) * pixels * 2.0 * _TargetSize.zw * gl_Position.w;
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
