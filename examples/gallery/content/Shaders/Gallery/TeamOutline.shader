#include "Shaders/Include/Common.glsl"

// Red: the shape. Green: where it is in plain sight.
#pass Mask
#blend Additive
#depthTest Always
#depthWrite Off
#vertex
void main() { gl_Position = ClipPosition(WorldPosition()); }

#fragment
uniform sampler2D _CameraDepthTexture;

void main() {
  float behind = EyeDepth(gl_FragCoord.z) - EyeDepth(texture(_CameraDepthTexture, ScreenUv()).r);
  fragColor = vec4(1.0, step(behind, 0.1), 0.0, 1.0);
}

#pass Line
#blend Alpha
#include "Shaders/Include/Fullscreen.glsl"
#fragment
#property sampler2D _MainTex
#property vec4 _Color
#property float _Width

const int Looks = 12;

void main() {
  float near = 0.0;
  for (int i = 0; i < Looks; ++i) {
    float angle = 6.2831853 * float(i) / float(Looks);
    near += textureLod(_MainTex, vUv + vec2(cos(angle), sin(angle)) * _Width * _TargetSize.zw, 0.0).r;
  }
  vec2 here = textureLod(_MainTex, vUv, 0.0).rg;
  float line = min(near * 0.8, 1.0) * (1.0 - here.r);
  float stripe = smoothstep(0.2, 0.3, abs(fract((gl_FragCoord.x + gl_FragCoord.y) / (_Width * 2.5)) - 0.5));
  float hatch = here.r * (1.0 - here.g) * (0.3 + 0.3 * stripe);
  fragColor = vec4(_Color.rgb, _Color.a * max(line, hatch));
}
