// The usual shader of particles, lines, trails and sprites.
#include "Shaders/Include/Effect.glsl"
#fragment
void main() { fragColor = EffectColor(); }
