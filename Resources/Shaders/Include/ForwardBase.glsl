// A matte surface under the main directional light, vertex lights and spherical harmonics, or under its lightmap.
// The shader defines Albedo; with TRANSPARENT there are no shadows.
#variants - | VERTEXLIGHT_ON | LIGHTMAP_ON
#if !TRANSPARENT
#variants - | SHADOWS_SCREEN | SHADOWS_SCREEN SHADOWS_NATIVE | SHADOWS_SCREEN SHADOWS_NATIVE SHADOWS_SOFT
#endif
#include "Lighting.glsl"
#include "Shadows.glsl"

varying vec4 uv; // xy: in the texture; zw: in the lightmap
varying vec3 worldPosition;
varying mediump vec3 worldNormal;
varying mediump vec3 vertexLight;

vec4 vertex() {
    vec3 position = WorldPosition();
    vec3 normal = WorldNormal();
    vec4 clipPosition = ClipPosition();
    worldPosition = position;
    worldNormal = normal;
    vertexLight = HarmonicLight(normal);
#if VERTEXLIGHT_ON
    vertexLight += VertexLights(position, normal);
#endif
#if LIGHTMAP_ON
    uv = vec4(MainTexCoord(), LightmapCoord());
#else
    uv = vec4(MainTexCoord(), 0.0, 0.0);
#endif
    PrepareShadow(position, clipPosition);
    return clipPosition;
}

vec4 fragment() {
    mediump vec3 normal = normalize(worldNormal);
    mediump vec3 direct = LambertLight(worldPosition, normal);
    lowp float shadow = ReceiveShadow(worldPosition, normal);
#if LIGHTMAP_ON
    mediump vec3 baked = DecodeLightmap(texture2D(ulmar_Lightmap, uv.zw));
    mediump vec3 light = AddMainLight(baked, direct, shadow, vertexLight);
#else
    mediump vec3 light = vertexLight + direct * shadow;
#endif
    mediump vec4 albedo = Albedo(uv.xy);
    return vec4(albedo.rgb * light, albedo.a);
}
