// Reading shadows. Results run from 0 in full shadow to 1 in the light.
//
// SHADOWS_DEPTH is the depth map of a spot light, or of a directional light while its shadows are collected.
// SHADOWS_CUBE is a point light's cube map of distances. SHADOWS_SCREEN is what receivers see of a directional light:
// its depth map, or the collected texture. SHADOWS_NATIVE says that the hardware compares depths.
#include "Common.glsl"

// In the forward path only OpenGL ES 3 and Metal devices can collect, and their depth maps are always native.
#if SHADOWS_SCREEN && (DEFERRED || ((GLES3 || METAL) && !SHADOWS_NATIVE))
#define SHADOWS_COLLECTED
#endif

#if SHADOWS_CUBE
uniform highp samplerCube _ShadowMapTexture;
#elif SHADOWS_NATIVE
uniform highp sampler2DShadow _ShadowMapTexture;
#else
uniform highp sampler2D _ShadowMapTexture;
#endif

uniform mat4 _World2Shadow;
uniform vec4 _LightShadowData; // x: the light that is left in full shadow; zw: the fade's scale and offset
uniform vec4 _LightPositionRange; // w: 1 / range
uniform vec4 _ShadowOffsets0, _ShadowOffsets1, _ShadowOffsets2, _ShadowOffsets3;
uniform vec4 ulmar_ShadowFadeCenterAndType;

// Shadows fade out by view depth or, when they are fitted stably, by the distance from a centre.
float FadeDistance(vec3 worldPosition, float viewDepth) {
    float fromCenter = distance(worldPosition, ulmar_ShadowFadeCenterAndType.xyz);
    return mix(viewDepth, fromCenter, ulmar_ShadowFadeCenterAndType.w);
}

lowp float FadeShadow(lowp float shadow, float fadeDistance) {
    return Saturate(shadow + Saturate(fadeDistance * _LightShadowData.z + _LightShadowData.w));
}

lowp float ApplyShadowStrength(lowp float lit) { return mix(_LightShadowData.x, 1.0, lit); }

lowp float CompareDepth(vec3 coord) {
#if SHADOWS_NATIVE
    return shadow2DEXT(_ShadowMapTexture, coord);
#else
    return step(min(coord.z, 1.0), texture2D(_ShadowMapTexture, coord.xy).r);
#endif
}

lowp float DepthMapShadow(vec4 shadowCoord) {
    vec3 coord = shadowCoord.xyz / shadowCoord.w;
#if SHADOWS_SOFT
    mediump float sum = CompareDepth(coord + _ShadowOffsets0.xyz) + CompareDepth(coord + _ShadowOffsets1.xyz);
    sum += CompareDepth(coord + _ShadowOffsets2.xyz) + CompareDepth(coord + _ShadowOffsets3.xyz);
    return ApplyShadowStrength(0.25 * sum);
#else
    return ApplyShadowStrength(CompareDepth(coord));
#endif
}

// Needs a bias that grows with the slope: a texel holds the distance at its centre, and a slanting surface reaches
// further within it. The casters' Offset is no help: it changes depths, not the distances that they write.
float CompareDistance(vec3 fromLight, vec3 normal) {
    float range = length(fromLight);
    float cosine = max(abs(dot(fromLight, normal)) / range, 0.05);
    float halfTexel = 2.83 * _ShadowOffsets1.x; // its diagonal, at a distance of 1
    float bias = clamp(halfTexel * sqrt(1.0 - cosine * cosine) / cosine, 0.03, 0.5);
    float distance01 = range * _LightPositionRange.w * (1.0 - bias);
    return step(distance01, DecodeFloatRGBA(textureCube(_ShadowMapTexture, fromLight)));
}

// The offset is projected into the surface's plane, or a slanting surface would shadow itself.
float CompareDistanceBeside(vec3 fromLight, vec3 offset, vec3 normal) {
    return CompareDistance(fromLight + offset - normal * dot(normal, offset), normal);
}

lowp float CubeMapShadow(vec3 fromLight, vec3 normal) {
#if SHADOWS_SOFT
    vec2 tap = vec2(1.0, -1.0) * (length(fromLight) / 128.0); // the corners of a tetrahedron
    mediump float sum = CompareDistanceBeside(fromLight, tap.xxx, normal);
    sum += CompareDistanceBeside(fromLight, tap.yyx, normal);
    sum += CompareDistanceBeside(fromLight, tap.yxy, normal);
    sum += CompareDistanceBeside(fromLight, tap.xyy, normal);
    return ApplyShadowStrength(0.25 * sum);
#else
    return ApplyShadowStrength(CompareDistance(fromLight, normal));
#endif
}

// A forward pass calls PrepareShadow in vertex() and ReceiveShadow in fragment().
varying vec4 shadowCoord;
varying float shadowViewDepth;

void PrepareShadow(vec3 worldPosition, vec4 clipPosition) {
#if SHADOWS_COLLECTED
    shadowCoord = ScreenCoord(clipPosition).xyzz;
#elif SHADOWS_CUBE
    shadowCoord = vec4(worldPosition - _LightPositionRange.xyz, 1.0);
#elif SHADOWS_DEPTH || SHADOWS_SCREEN
    shadowCoord = _World2Shadow * vec4(worldPosition, 1.0);
#endif
#if SHADOWS_CUBE || SHADOWS_DEPTH || SHADOWS_SCREEN
    shadowViewDepth = -(ulmar_MatrixV * vec4(worldPosition, 1.0)).z;
#endif
}

lowp float ReceiveShadow(vec3 worldPosition, mediump vec3 normal) {
#if SHADOWS_COLLECTED
    return texture2DProj(_ShadowMapTexture, shadowCoord).r;
#elif SHADOWS_CUBE
    return FadeShadow(CubeMapShadow(shadowCoord.xyz, normal), FadeDistance(worldPosition, shadowViewDepth));
#elif SHADOWS_DEPTH || SHADOWS_SCREEN
    return FadeShadow(DepthMapShadow(shadowCoord), FadeDistance(worldPosition, shadowViewDepth));
#else
    return 1.0;
#endif
}
