// The program of a ShadowCollector pass.
#include "CollectShadows.glsl"
varying vec3 worldPosition;
varying float viewDepth;

vec4 vertex() {
    worldPosition = WorldPosition();
    viewDepth = -ViewPosition().z;
    return ClipPosition();
}

vec4 fragment() {
    lowp float shadow = CascadedShadow(worldPosition, viewDepth);
    shadow = FadeShadow(shadow, FadeDistance(worldPosition, viewDepth));
    return EncodeCollectedShadow(shadow, viewDepth * _ProjectionParams.w);
}
