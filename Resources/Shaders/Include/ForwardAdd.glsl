// A matte surface under one additional light. The shader defines Albedo; with TRANSPARENT there are no shadows.
#variants DIRECTIONAL | DIRECTIONAL_COOKIE | SPOT | POINT | POINT_COOKIE
#if TRANSPARENT
#elif SPOT
#variants - | SHADOWS_DEPTH | SHADOWS_DEPTH SHADOWS_NATIVE | SHADOWS_DEPTH SHADOWS_NATIVE SHADOWS_SOFT
#elif POINT || POINT_COOKIE
#variants - | SHADOWS_CUBE | SHADOWS_CUBE SHADOWS_SOFT
#else
#variants - | SHADOWS_SCREEN | SHADOWS_SCREEN SHADOWS_NATIVE
#endif
#include "Lighting.glsl"
#include "Shadows.glsl"

varying vec2 uv;
varying vec3 worldPosition;
varying mediump vec3 worldNormal;
varying vec4 lightCoord;

vec4 vertex() {
    vec3 position = WorldPosition();
    vec4 clipPosition = ClipPosition();
    uv = MainTexCoord();
    worldPosition = position;
    worldNormal = WorldNormal();
    lightCoord = _LightMatrix0 * vec4(position, 1.0);
    PrepareShadow(position, clipPosition);
    return clipPosition;
}

vec4 fragment() {
    mediump vec3 normal = normalize(worldNormal);
    mediump vec3 light = LambertLight(worldPosition, normal);
    light *= LightAttenuation(lightCoord) * ReceiveShadow(worldPosition, normal);
    mediump vec4 albedo = Albedo(uv);
    return vec4(albedo.rgb * light, albedo.a);
}
