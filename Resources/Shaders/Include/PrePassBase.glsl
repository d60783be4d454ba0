// The normals of a matte surface, for the lights of the deferred path.
#include "Common.glsl"

varying mediump vec3 worldNormal;

vec4 vertex() {
    worldNormal = WorldNormal();
    return ClipPosition();
}

vec4 fragment() { return vec4(normalize(worldNormal) * 0.5 + 0.5, 0.0); }
