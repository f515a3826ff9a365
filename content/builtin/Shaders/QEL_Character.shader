// The comic look for characters. Only materials whose shader is named QEL_... are taken into a combined mesh.
#include "Shaders/Include/Toon.glsl"
