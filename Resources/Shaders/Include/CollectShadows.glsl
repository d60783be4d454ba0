// Resolves a directional light's cascades into a texture of the screen's size.
#variants - | SHADOWS_NATIVE
#variants - | SHADOWS_SPLIT_SPHERES
#include "Shadows.glsl"

uniform mat4 _World2Shadow1, _World2Shadow2, _World2Shadow3;
uniform vec4 _LightSplitsFar;
uniform vec4 ulmar_ShadowSplitSpheres0, ulmar_ShadowSplitSpheres1, ulmar_ShadowSplitSpheres2, ulmar_ShadowSplitSpheres3;

bool IsInSphere(vec3 point, vec4 centerAndSquaredRadius) {
    vec3 offset = point - centerAndSquaredRadius.xyz;
    return dot(offset, offset) < centerAndSquaredRadius.w;
}

lowp float CascadedShadow(vec3 worldPosition, float viewDepth) {
#if SHADOWS_SPLIT_SPHERES
    bvec4 covers = bvec4(IsInSphere(worldPosition, ulmar_ShadowSplitSpheres0),
                         IsInSphere(worldPosition, ulmar_ShadowSplitSpheres1),
                         IsInSphere(worldPosition, ulmar_ShadowSplitSpheres2),
                         IsInSphere(worldPosition, ulmar_ShadowSplitSpheres3));
#else
    bvec4 covers = lessThan(vec4(viewDepth), _LightSplitsFar);
#endif
    vec4 point = vec4(worldPosition, 1.0);
    vec4 coord = vec4(0.0); // nothing is nearer than depth 0: beyond the last cascade all is lit
    if (covers.x) coord = _World2Shadow * point;
    else if (covers.y) coord = _World2Shadow1 * point;
    else if (covers.z) coord = _World2Shadow2 * point;
    else if (covers.w) coord = _World2Shadow3 * point;
    return ApplyShadowStrength(CompareDepth(coord.xyz));
}

// The depth keeps the blur from crossing silhouettes.
vec4 EncodeCollectedShadow(lowp float shadow, float depth01) { return vec4(shadow, 1.0, EncodeFloatRG(1.0 - depth01)); }
