// For scenery that may stand between the camera and the player.
uniform float _ObstacleDitherThreshold;  // metres from the camera

// What is nearer is gone. Dots would be a black smear, because each gets an ink line.
void OpenTheView() {
  if (1.0 / gl_FragCoord.w < _ObstacleDitherThreshold) discard;
}
