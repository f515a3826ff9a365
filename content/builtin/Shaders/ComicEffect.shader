// An effect in three tones from one colour: black in the texture is ink, middle grey the colour, white a white core.
#include "Shaders/Include/Effect.glsl"
#fragment
void main() {
  vec4 texel = texture(_MainTex, vUv);
  vec3 ink = vec3(0.11, 0.08, 0.2) * vColor.a;
  vec3 inked = mix(ink, vColor.rgb, min(texel.r * 2.0, 1.0));
  fragColor = vec4(mix(inked, vec3(vColor.a), max(texel.r * 2.0 - 1.0, 0.0)), vColor.a) * (texel.a * NearCameraAlpha());
}
