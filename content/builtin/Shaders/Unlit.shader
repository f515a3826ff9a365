// A texture times a colour times the vertices' colours. With the keyword FOG it fades into the distance.
#include "Shaders/Include/Lighting.glsl"

#property vec4 _Color "#ffffff"
#property sampler2D _MainTex
#property vec4 _MainTex_ST [1, 1, 0, 0]

#pass Forward
varying vec2 vUv;
varying vec4 vColor;
varying float vFog;

#vertex
void main() {
  vec3 world = WorldPosition();
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
  vColor = aColor * _Color;
  gl_Position = ClipPosition(world);
  vFog = FogThickness(gl_Position.w);
}

#fragment
void main() {
  fragColor = texture(_MainTex, vUv) * vColor;
#ifdef FOG
  fragColor.rgb = mix(fragColor.rgb, _FogColor.rgb, FogCover(vFog));
#endif
}
