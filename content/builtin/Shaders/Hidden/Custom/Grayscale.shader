// Takes the colour out of the picture.
#include "Shaders/Include/Filter.glsl"

#property float _Blend

#pass Grayscale
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() {
  fragColor = Source(vUv);
  fragColor.rgb = mix(fragColor.rgb, vec3(Luminance(fragColor.rgb)), _Blend);
}
