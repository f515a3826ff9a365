// "Effect", faded where it nears what is behind it, so that the ground cuts no line into it. The camera must copy its
// depth for that.
#include "Shaders/Include/Effect.glsl"
#fragment
#property float _SoftDistance 0.5
uniform sampler2D _CameraDepthTexture;

void main() {
  float behind = texelFetch(_CameraDepthTexture, ivec2(gl_FragCoord.xy), 0).r;
  fragColor = EffectColor() * clamp((EyeDepth(behind) - EyeDepth(gl_FragCoord.z)) / _SoftDistance, 0.0, 1.0);
}
