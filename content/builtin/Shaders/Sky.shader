// A sky of three colours with a sun and flat comic clouds. Below the horizon it is the fog.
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
// Like a sine of period 1, for a third of its price.
vec4 Wave(vec4 phase) {
  vec4 saw = abs(fract(phase) * 2.0 - 1.0);
  return saw * saw * (6.0 - 4.0 * saw) - 1.0;
}

float Clouds(vec3 direction) {
  vec2 place = direction.xz / (max(direction.y, 0.0) + 0.22) * 0.3 + _Time.x * 0.004;
  vec4 bend = Wave(place.yxyx * vec4(1.3, 1.1, 4.1, 3.7));
  vec4 waves = Wave(place.xyxy * vec4(0.9, 1.2, 2.3, 2.9) + bend * 0.16);
  float density = dot(waves, vec4(0.36, 0.36, 0.16, 0.16)) - 1.0 + smoothstep(0.0, 0.16, direction.y);
  return 0.55 * smoothstep(0.2, 0.215, density) + 0.45 * smoothstep(0.36, 0.375, density);
}

void main() {
  vec3 direction = normalize(vDirection);
  vec3 color = mix(_FogColor.rgb, _MiddleColor.rgb, smoothstep(0.0, 0.3, direction.y));
  color = mix(color, _ZenithColor.rgb, smoothstep(0.2, 0.7, direction.y));
  color = mix(color, _CloudColor.rgb, _CloudColor.a * Clouds(direction));
  float towardsSun = dot(direction, _LightDirection);
  color = mix(color, _SunColor.rgb, 0.35 * smoothstep(0.9, 1.0, towardsSun) + 0.65 * smoothstep(0.9975, 0.998, towardsSun));
  fragColor = vec4(color, 1.0);
}
