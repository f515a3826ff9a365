// The states and the vertex stage of a pass that covers its target. It follows the #pass line, and #fragment follows it.
#cull Off
#depthTest Always
#depthWrite Off
varying vec2 vUv;
#vertex
void main() {
  vUv = aUv;
  gl_Position = vec4(aPosition, 1.0);
}
