// The comic look, for stages and things. Its properties and keywords stand in the include.
#include "Shaders/Include/Toon.glsl"
