// An effect in three tones from one colour: black in the texture is ink, middle grey the colour, white a white core. The
// ink fades first, or an effect that others are seen through would be a grey smear.
#include "Shaders/Include/Effect.glsl"
#fragment
void main() {
  vec4 texel = texture(_MainTex, vUv);
  float paint = min(texel.r * 2.0, 1.0);
  vec4 ink = vec4(vec3(0.11, 0.08, 0.2), 1.0) * (vColor.a * vColor.a);
  vec4 inked = mix(ink, vColor, paint);
  fragColor = mix(inked, vec4(vColor.a), max(texel.r * 2.0 - 1.0, 0.0)) * texel.a;
}
