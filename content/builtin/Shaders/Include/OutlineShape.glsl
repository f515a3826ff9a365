// A pass that draws a renderer's shape into the outline mask. LINE_COLOR goes into its colour, the line's width into
// its alpha. While LINE_SHOWS is 0 the shape has no line.
#ifndef LINE_SHOWS
#define LINE_SHOWS 1.0
#endif
#cull Back
#depthTest Always
#depthWrite Off
flat varying vec4 vLine;
#vertex
void main() {
  vLine = vec4(LINE_COLOR, max(_SilhouettelineWidth * LINE_SHOWS, 0.25) * WIDTH_STEP);
  gl_Position = ClipPosition(WorldPosition());
}
#fragment
void main() {
#ifdef DEPTH_FILTERED
  if (EyeDepth(gl_FragCoord.z) > EyeDepth(textureLod(_CameraDepthTexture, ScreenUv(), 0.0).r) + 0.2) discard;
#endif
  fragColor = vLine;
}
