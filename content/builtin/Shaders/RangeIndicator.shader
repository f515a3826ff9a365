// A circle, a fan or (with the keyword SQUARE) a rectangle on a unit square. Its border is as wide at every size, and wider
// far away, where it would break into dots.
#include "Shaders/Include/Common.glsl"

#queue Transparent -10
#property vec4 _Color "#ffffff"
#property vec4 _TintColor "#ffffff"
#property vec2 _Size [4, 4]  // metres
#property float _Fill 1      // the share of the circle that a fan covers

#pass Forward
#blend Alpha
#cull Off
#depthWrite Off
varying vec3 vPlaceAndBorder;
flat varying vec4 vColor;
flat varying vec4 vHalfAndSide;  // half its size; the direction of the fan's right side
flat varying vec2 vWaveAndWhole;

#vertex
void main() {
  float angle = _Fill * 3.14159265;
  vec3 world = WorldPosition();
  float widest = max(0.2, 0.12 * min(_Size.x, _Size.y));
  vPlaceAndBorder = vec3((aUv - 0.5) * _Size, clamp(0.028 * distance(world, _CameraPosition), 0.1, widest));
  vColor = _Color * _TintColor;
  vHalfAndSide = vec4(_Size * 0.5, sin(angle), cos(angle));
  vWaveAndWhole = vec2(fract(_Time.x * 0.9), step(0.999, _Fill) * 1000.0);
  gl_Position = ClipPosition(world);
}

#fragment
void main() {
  vec2 place = vPlaceAndBorder.xy;
#ifdef SQUARE
  vec2 margin = vHalfAndSide.xy - abs(place);
  float inside = min(margin.x, margin.y);
  float along = (place.y + abs(place.x)) * 0.6;
#else
  float radius = length(place);
  float fromSide = place.y * vHalfAndSide.z - abs(place.x) * vHalfAndSide.w;
  float inside = min(vHalfAndSide.x - radius, fromSide + vWaveAndWhole.y);
  float along = radius / vHalfAndSide.x * 2.0;
#endif
  float depth = inside / vPlaceAndBorder.z;
  float border = step(depth, 1.0);
  vec3 color = mix(mix(vColor.rgb, vec3(1.0), border * step(0.7, depth)), vec3(0.11, 0.08, 0.2), step(depth, 0.2));
  float alpha = max(border, 0.16 + 0.2 * step(0.8, fract(along - vWaveAndWhole.x)));
  fragColor = vec4(color, alpha * step(0.0, inside) * vColor.a);
}
