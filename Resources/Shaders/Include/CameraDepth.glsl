// A camera's depth texture or, with NORMALS, its depth-normals texture. CUTOUT leaves out what fails the alpha test.
#include "TintedAlbedo.glsl"

uniform lowp float _Cutoff;
varying vec2 uv;
varying vec4 normalAndDepth;

vec4 vertex() {
#if CUTOUT
    uv = MainTexCoord();
#endif
#if NORMALS
    normalAndDepth.xyz = normalize((glstate_matrix_modelview0 * vec4(_glesNormal, 0.0)).xyz);
    normalAndDepth.w = -ViewPosition().z * _ProjectionParams.w;
#endif
    return ClipPosition();
}

vec4 fragment() {
#if CUTOUT
    if (Albedo(uv).a < _Cutoff) discard;
#endif
#if NORMALS
    return EncodeDepthNormal(normalAndDepth.w, normalize(normalAndDepth.xyz));
#else
    return vec4(0.0); // only the depth buffer counts
#endif
}
