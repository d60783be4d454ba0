// A matte surface under the light that the deferred path has collected. The shader defines Albedo.
#variants - | LIGHTMAP_ON
#variants - | HDR_LIGHT_PREPASS_ON
#include "Lighting.glsl"
#include "Shadows.glsl"

uniform mediump sampler2D _LightBuffer;
varying vec2 uv;
varying vec3 screenCoord;
varying vec2 lightmapCoord;
varying vec4 worldPositionAndDepth;
varying mediump vec3 vertexLight;

vec4 vertex() {
    vec4 clipPosition = ClipPosition();
    uv = MainTexCoord();
    screenCoord = ScreenCoord(clipPosition);
#if LIGHTMAP_ON
    lightmapCoord = LightmapCoord();
    worldPositionAndDepth = vec4(WorldPosition(), -ViewPosition().z);
#else
    vertexLight = HarmonicLight(WorldNormal());
#endif
    return clipPosition;
}

vec4 fragment() {
    mediump vec3 light = texture2DProj(_LightBuffer, screenCoord).rgb;
#if !HDR_LIGHT_PREPASS_ON
    light = -log2(max(light, 0.001));
#endif
#if LIGHTMAP_ON
    float fade = LightmapFade(FadeDistance(worldPositionAndDepth.xyz, worldPositionAndDepth.w));
    lowp vec4 indirect = texture2D(ulmar_LightmapInd, lightmapCoord);
    light += DecodeLightmap(mix(indirect, texture2D(ulmar_Lightmap, lightmapCoord), fade));
#else
    light += vertexLight;
#endif
    mediump vec4 albedo = Albedo(uv);
    return vec4(albedo.rgb * light, albedo.a);
}
