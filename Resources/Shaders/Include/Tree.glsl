// A tree of a terrain: scaled, bent by the wind as far as its vertices' alpha says, and squashed towards the plane of
// its billboard. Its vertices' colours darken what lies deep in the crown.
#include "Common.glsl"

uniform vec4 _Scale;
uniform mat4 _TerrainEngineBendTree;
uniform vec4 _SquashPlaneNormal; // the camera's forward direction; w: how far the plane stands before the trunk
uniform float _SquashAmount;     // 1 keeps the tree's depth, 0 flattens it
uniform mediump float _Cutoff;

vec4 DeformedVertex() {
    vec4 position = vec4(_glesVertex.xyz * _Scale.xyz, 1.0);
    vec4 bent = _TerrainEngineBendTree * position; // w is 0 where no terrain gives the matrix
    position.xyz = mix(position.xyz, bent.xyz, _glesColor.a * bent.w);
    position.xyz -= _SquashPlaneNormal.xyz * (dot(_SquashPlaneNormal, position) * (1.0 - _SquashAmount));
    return position;
}

// Wrapped diffuse lighting: foliage is lit a little beyond the terminator.
mediump vec3 Shade(vec3 normal, vec3 toLight, mediump vec3 color) {
    return color * (2.0 * max(0.8 * dot(normal, toLight) + 0.2, 0.0));
}
