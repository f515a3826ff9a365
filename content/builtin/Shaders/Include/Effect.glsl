// For particles, lines, trails and sprites: a texture times the vertices' colours, unlit, seen from both sides.
// With the keyword FOG it fades into the distance. #fragment follows this file.
#include "Shaders/Include/Lighting.glsl"

#queue Transparent
#property vec4 _Color "#ffffff"
#property vec4 _TintColor "#ffffff"  // a second factor, so that two fades can work at once
#property float _Brightness 1
#property float _Additive 0          // from paint that covers to light that adds
#property sampler2D _MainTex
#property vec4 _MainTex_ST [1, 1, 0, 0]
#property vec2 _Scroll [0, 0]        // of the texture, a second

#pass Forward
#blend Premultiplied
#cull Off
#depthWrite Off
varying vec2 vUv;
varying vec4 vColor;

#ifdef FRAGMENT
vec4 EffectColor() {
  vec4 texel = texture(_MainTex, vUv);
  return vec4(texel.rgb, 1.0) * texel.a * vColor;
}
#endif

#vertex
void main() {
  vec3 world = WorldPosition();
  vec4 color = aColor * _Color * _TintColor;
#ifdef FOG
  color.a *= 1.0 - FogAmount(distance(world, _CameraPosition));
#endif
  vColor = vec4(color.rgb * _Brightness, 1.0 - _Additive) * color.a;
  vUv = aUv * _MainTex_ST.xy + _MainTex_ST.zw + fract(_Scroll * _Time.x);
  gl_Position = ClipPosition(world);
}
