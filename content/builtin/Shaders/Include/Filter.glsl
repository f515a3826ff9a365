// For passes that blur _MainTex.
#include "Shaders/Include/Common.glsl"

#property sampler2D _MainTex
uniform vec4 _MainTex_TexelSize;

vec4 Source(vec2 uv) { return textureLod(_MainTex, uv, 0.0); }

// The mean of four filtered looks, so many texels away along the diagonals.
vec4 SourceAround(vec2 uv, float texels) {
  vec4 corner = _MainTex_TexelSize.xyxy * vec4(texels, texels, -texels, -texels);
  return (Source(uv + corner.xy) + Source(uv + corner.zy) + Source(uv + corner.xw) + Source(uv + corner.zw)) * 0.25;
}
