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

float Shape(vec2 offset) { return textureLod(_MainTex, vUv + offset, 0.0).r; }

// Four looks around this pixel, a quarter turn apart.
float Cross(vec2 direction, vec2 reach) {
  vec2 first = direction * reach;
  vec2 second = vec2(-direction.y, direction.x) * reach;
  return Shape(first) + Shape(-first) + Shape(second) + Shape(-second);
}

void main() {
  vec2 reach = _Width * _TargetSize.zw;
  float near = Cross(vec2(1.0, 0.0), reach) + Cross(vec2(0.866, 0.5), reach) + Cross(vec2(0.5, 0.866), reach);
  vec2 here = textureLod(_MainTex, vUv, 0.0).rg;
  float line = min(near * 0.8, 1.0) * (1.0 - here.r);
  float stripe = smoothstep(0.2, 0.3, abs(fract((gl_FragCoord.x + gl_FragCoord.y) / (_Width * 2.5)) - 0.5));
  float hatch = here.r * (1.0 - here.g) * (0.3 + 0.3 * stripe);
  fragColor = vec4(_Color.rgb, _Color.a * max(line, hatch));
}
