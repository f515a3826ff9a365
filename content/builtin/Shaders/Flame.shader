// A comic's flame, from the mesh of scripts/art/flame.py. Two patterns run along it: where _DissolveTex falls short of
// what is burnt, there is a hole; _MainTex chooses between three tones. A lower alpha burns more of it.
#include "Shaders/Include/Common.glsl"

#queue Transparent
#property vec4 _Color "#ffffff"
#property vec4 _TintColor "#ff7a1a"
#property sampler2D _MainTex
#property vec4 _MainTex_ST [1, 1, 0, 0]  // per metre, once the flame's length is in x
#property sampler2D _DissolveTex
#property vec4 _DissolveTex_ST [1, 1, 0, 0]

#pass Forward
#cull Off
varying vec4 vUvs;
varying vec2 vHeatAndBurnt;
flat varying vec3 vTint;

#vertex
const float PerMetre = 0.15;   // of each texture
const float Speed = 19.0;      // of the flame, in metres a second
const float Flutter = 0.09;

void main() {
  vec3 world = WorldPosition();
  float metres = aUv.x * _MainTex_ST.x;
  world += WorldNormal() * (Flutter * sin(metres * 2.6 - _Time.x * 31.0 + aUv.y * 12.6) * min(metres, 3.0));
  vec2 flow = vec2(metres * PerMetre - fract(_Time.x * Speed * PerMetre), aUv.y);
  vUvs = vec4(flow * vec2(1.0, _MainTex_ST.y), vec2(aUv.x * _DissolveTex_ST.x * PerMetre - fract(_Time.x * 0.8 * Speed * PerMetre), aUv.y * _DissolveTex_ST.y));
  vHeatAndBurnt = vec2(aColor.r, 1.0 - aColor.a + 1.2 * (1.0 - _Color.a));
  vTint = _TintColor.rgb;
  gl_Position = ClipPosition(world);
}

#fragment
void main() {
  float left = texture(_DissolveTex, vUvs.zw).r - vHeatAndBurnt.y;
  if (left < 0.0) discard;
  float heat = texture(_MainTex, vUvs.xy).r * 0.6 + vHeatAndBurnt.x;
  vec3 bright = min(vTint * 1.9, 1.0);
  vec3 color = mix(vTint * vec3(0.85, 0.62, 0.7), vTint, step(0.12, left));
  color = mix(color, bright, step(0.55, heat) * step(0.2, left));
  fragColor = vec4(mix(color, mix(bright, vec3(1.0), 0.75), step(0.95, heat)), 1.0);
}
