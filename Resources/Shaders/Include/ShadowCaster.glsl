// The program of a ShadowCaster pass. With CUTOUT, light falls through where the texture's alpha is below _Cutoff. With
// DEFORMED_CUTOUT the shader defines DeformedVertex and _Cutoff.
#variants - | SHADOWS_CUBE
#include "Shadows.glsl"

#if CUTOUT
uniform mediump float _Cutoff;
#endif

uniform vec4 ulmar_LightShadowBias; // x: depth bias in clip space; y: 1 clamps depths to the near plane
varying vec3 fromLight;
varying vec2 cutoutCoord;

vec4 vertex() {
#if DEFORMED_CUTOUT
    vec4 position = DeformedVertex();
#else
    vec4 position = _glesVertex;
#endif
#if CUTOUT || DEFORMED_CUTOUT
    cutoutCoord = MainTexCoord();
#endif
    vec4 clipPosition = glstate_matrix_mvp * position;
#if SHADOWS_CUBE
    fromLight = (_Object2World * position).xyz - _LightPositionRange.xyz;
#elif METAL
    float depth = clipPosition.z + 0.5 * ulmar_LightShadowBias.x; // clip-space depths span half of OpenGL's range
    clipPosition.z = mix(depth, max(depth, 0.0), ulmar_LightShadowBias.y);
#else
    float depth = clipPosition.z + ulmar_LightShadowBias.x;
    clipPosition.z = mix(depth, max(depth, -clipPosition.w), ulmar_LightShadowBias.y);
#endif
    return clipPosition;
}

vec4 fragment() {
#if CUTOUT || DEFORMED_CUTOUT
    if (texture2D(_MainTex, cutoutCoord).a < _Cutoff) discard;
#endif
#if SHADOWS_CUBE
    return EncodeFloatRGBA(length(fromLight) * _LightPositionRange.w);
#else
    return vec4(0.0);
#endif
}
