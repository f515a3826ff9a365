// A sky of three colours with a sun and two banks of comic clouds. Below the horizon it is the fog.
#include "Shaders/Include/Lighting.glsl"

#property vec4 _ZenithColor "#3f7fe0"
#property vec4 _MiddleColor "#86c0f4"
#property vec4 _CloudColor "#ffffff"  // alpha is how much they show
#property vec4 _SunColor "#fff6d8"

#pass Sky
#cull Off
#depthWrite Off
varying vec3 vDirection;

#vertex
void main() {
  // The view's rotation is undone by its transpose.
  vDirection = vec3(aPosition.x / _Projection[0][0], aPosition.y / _Projection[1][1], 1.0) * mat3(_View);
  gl_Position = vec4(aPosition.xy, 1.0, 1.0);
}

#fragment
// The height of a bank of clouds, once round the horizon: round puffs of three sizes on a slow swell.
float Bank(float turn) {
  vec4 across = fract(turn * vec4(31.0, 47.0, 83.0, 9.0) + vec4(0.0, 0.3, 0.6, 0.1)) * 2.0 - 1.0;
  vec4 arcs = 1.0 - across * across;
  vec3 puffs = sqrt(arcs.xyz) * vec3(0.11, 0.07, 0.04) + vec3(-0.04, -0.015, 0.0);
  return max(puffs.x, max(puffs.y, puffs.z)) + 0.06 * arcs.w * arcs.w;
}

float Below(float height, float edge) { return clamp((edge - height) * 500.0, 0.0, 1.0); }

void main() {
  vec3 direction = normalize(vDirection);
  float height = direction.y;
  float turn = atan(direction.x, direction.z) * 0.159155;
  float drift = _Time.x / 3600.0;  // one turn before the time starts again

  vec3 color = mix(_MiddleColor.rgb, _ZenithColor.rgb, smoothstep(0.15, 0.62, height));
  float towardsSun = dot(direction, _LightDirection);
  color = mix(color, _SunColor.rgb, 0.35 * smoothstep(0.9, 1.0, towardsSun) + 0.65 * Below(0.996, towardsSun));
  color = mix(color, _CloudColor.rgb, _CloudColor.a * 0.35 * Below(height, 0.26 + Bank(turn + drift + 0.37)));
  color = mix(color, _CloudColor.rgb, _CloudColor.a * Below(height, 0.19 + Bank(turn + 2.0 * drift)));
  fragColor = vec4(mix(_FogColor.rgb, color, smoothstep(0.0, 0.3, height)), 1.0);
}
