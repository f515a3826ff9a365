// A comic's flame, on the mesh of scripts/art/flame.py. Two patterns run along it. Where _DissolveTex is darker than what
// has burnt there, the mesh has a hole; _MainTex chooses between three tones. A lower alpha burns more of it.
#include "Shaders/Include/Common.glsl"

#queue Transparent
#property vec4 _Color "#ffffff"
#property vec4 _TintColor "#ff7a1a"
#property sampler2D _MainTex
#property vec4 _MainTex_ST [1, 1, 0, 0]      // its x is the flame's length in metres
#property sampler2D _DissolveTex
#property vec4 _DissolveTex_ST [1, 1, 0, 0]  // the same

#pass Forward
#cull Off
varying vec4 vPatterns;
varying vec2 vHeatAndBurnt;
flat varying vec3 vTint;

#vertex
const float RepeatsPerMetre = 0.15;
const float Flutter = 0.09;
const float AlongTheFlame = 0.8;  // burns more of what is seen edge-on: whoever looks along a flame must see the target

// In metres a second.
vec2 Flow(vec4 tiling, float speed) {
  return vec2(aUv.x * tiling.x * RepeatsPerMetre - fract(_Time.x * speed * RepeatsPerMetre), aUv.y * tiling.y);
}

void main() {
  float metres = aUv.x * _MainTex_ST.x;
  float wave = sin(metres * 2.6 - _Time.x * 31.0 + aUv.y * 12.6);
  vec3 world = WorldPosition() + WorldNormal() * (Flutter * wave * min(metres, 3.0));
  vPatterns = vec4(Flow(_MainTex_ST, 19.0), Flow(_DissolveTex_ST, 15.0));
  float facing = abs(dot(WorldNormal(), normalize(_CameraPosition - world)));
  float burntAtEdge = AlongTheFlame * (1.0 - smoothstep(0.3, 0.8, facing));
  vHeatAndBurnt = vec2(aColor.r, 1.0 - aColor.a + 1.2 * (1.0 - _Color.a) + burntAtEdge);
  vTint = _TintColor.rgb;
  gl_Position = ClipPosition(world);
}

#fragment
void main() {
  float left = texture(_DissolveTex, vPatterns.zw).r - vHeatAndBurnt.y;
  if (left < 0.0) discard;
  float heat = texture(_MainTex, vPatterns.xy).r * 0.6 + vHeatAndBurnt.x;
  vec3 bright = min(vTint * 1.9, 1.0);
  vec3 color = mix(vTint * vec3(0.85, 0.62, 0.7), vTint, step(0.12, left));  // a darker rim around each hole
  color = mix(color, bright, step(0.55, heat) * step(0.2, left));
  fragColor = vec4(mix(color, mix(bright, vec3(1.0), 0.75), step(0.95, heat)), 1.0);
}
