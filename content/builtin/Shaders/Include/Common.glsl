// What the engine tells every shader, and a few functions that many need.
#ifndef COMMON_GLSL
#define COMMON_GLSL

uniform mat4 _View;
uniform mat4 _Projection;
uniform mat4 _ViewProjection;
uniform mat4 _InverseViewProjection;
uniform vec3 _CameraPosition;
uniform vec3 _CameraClip;  // near, far, 1 if orthographic
uniform vec4 _TargetSize;  // width, height, 1 / width, 1 / height
uniform vec2 _Time;        // game seconds, real seconds

// Textures, colours and targets hold sRGB; light adds up in linear values. Both follow the sRGB curve closely, and
// without pow(), which is dear where the processor draws.
vec3 ToLinear(vec3 color) { return color * (color * (color * 0.305306011 + 0.682171111) + 0.012522878); }

vec3 ToDisplay(vec3 linear) {
  vec3 root2 = sqrt(linear);
  vec3 root4 = sqrt(root2);
  return max(0.662002687 * root2 + 0.684122060 * root4 - 0.323583601 * sqrt(root4) - 0.022541147 * linear, 0.0);
}

float Luminance(vec3 color) { return dot(color, vec3(0.299, 0.587, 0.114)); }

// Metres in front of the camera, from a value of a depth texture.
float EyeDepth(float depth) {
  float near = _CameraClip.x;
  float far = _CameraClip.y;
  return _CameraClip.z > 0.5 ? mix(near, far, depth) : near * far / (far - depth * (far - near));
}

vec3 WorldFromDepth(vec2 screenUv, float depth) {
  vec4 world = _InverseViewProjection * vec4(vec3(screenUv, depth) * 2.0 - 1.0, 1.0);
  return world.xyz / world.w;
}

#ifdef VERTEX
vec3 WorldPosition() { return (aModel * vec4(aPosition, 1.0)).xyz; }
vec4 ClipPosition(vec3 world) { return _ViewProjection * vec4(world, 1.0); }

// Right under uneven scale too.
vec3 WorldNormal() {
  mat3 model = mat3(aModel);
  vec3 squaredScale = vec3(dot(model[0], model[0]), dot(model[1], model[1]), dot(model[2], model[2]));
  return normalize(model * (aNormal / max(squaredScale, 1e-12)));
}
#else
vec2 ScreenUv() { return gl_FragCoord.xy * _TargetSize.zw; }
#endif

#endif
