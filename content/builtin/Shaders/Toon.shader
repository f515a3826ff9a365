// The comic look, for stages and things. Its properties and keywords stand in the include.
#define STAGE
uniform vec4 _StageColorOffset;
#include "Shaders/Include/Toon.glsl"
