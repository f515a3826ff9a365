// What canvases draw with: a texture times the vertices' colours. With the keyword ALPHA_MASK, times a mask's alpha;
// with PLAIN, the colours alone.
#include "Shaders/Include/Common.glsl"

#queue Overlay
#property sampler2D _MainTex
#property sampler2D _MaskTex
uniform mat4 _MaskMatrix;

#pass Forward
#blend Alpha
#cull Off
#depthTest Always
#depthWrite Off
varying vec2 vUv;
varying vec4 vColor;
#ifdef ALPHA_MASK
varying vec2 vMaskUv;
#endif

#vertex
void main() {
  vUv = aUv;
  vColor = aColor;
#ifdef ALPHA_MASK
  vMaskUv = (_MaskMatrix * vec4(aPosition, 1.0)).xy;
#endif
  gl_Position = ClipPosition(WorldPosition());
}

#fragment
void main() {
  fragColor = vColor;
#ifndef PLAIN
  fragColor *= texture(_MainTex, vUv);
#endif
#ifdef ALPHA_MASK
  fragColor.a *= texture(_MaskTex, vMaskUv).a;
#endif
}
