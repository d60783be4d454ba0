// The lights of the forward path, in world space. An intensity of 0.5 shows a surface in its own colour, so direct
// light and lightmaps are doubled.
#include "Common.glsl"

uniform vec4 _WorldSpaceLightPos0; // w is 0 for the direction to a directional light
uniform mediump vec4 _LightColor0;
uniform mat4 _LightMatrix0;
uniform mediump sampler2D _LightTextureB0;
#if POINT_COOKIE
uniform lowp samplerCube _LightTexture0;
#else
uniform lowp sampler2D _LightTexture0;
#endif

// How a point or spot light fades, by the squared distance over the squared range. Where the table has 16 bits, red
// holds the low byte.
mediump float RangeFalloff(float distanceSquared) {
    mediump vec4 texel = texture2D(_LightTextureB0, vec2(distanceSquared, 0.5));
#if METAL
    return texel.r; // all 16 bits
#else
    return texel.a + texel.r / 256.0;
#endif
}

#if SPOT
// The cookie ends at its edge. Beside the light the projected coordinates grow without bound, and an anisotropic filter's
// footprint with them.
lowp float SpotCookie(vec2 coord, float mipBias) {
    vec2 fromCenter = abs(coord - 0.5);
    lowp float cone = max(fromCenter.x, fromCenter.y) < 0.5 ? 1.0 : 0.0;
    return cone * texture2D(_LightTexture0, clamp(coord, 0.0, 1.0), mipBias).a;
}
#endif

// Falloff and cookie of the pass's light. lightCoord is the position times _LightMatrix0.
mediump float LightAttenuation(vec4 lightCoord) {
#if SPOT
    lowp float cone = lightCoord.z > 0.0 ? 1.0 : 0.0;
    cone *= SpotCookie(lightCoord.xy / max(lightCoord.w, 1e-6) + 0.5, 0.0);
    return cone * RangeFalloff(dot(lightCoord.xyz, lightCoord.xyz));
#elif POINT_COOKIE
    return textureCube(_LightTexture0, lightCoord.xyz).a * RangeFalloff(dot(lightCoord.xyz, lightCoord.xyz));
#elif POINT
    return RangeFalloff(dot(lightCoord.xyz, lightCoord.xyz));
#elif DIRECTIONAL_COOKIE
    return texture2D(_LightTexture0, lightCoord.xy).a;
#else
    return 1.0;
#endif
}

mediump vec3 ToLight(vec3 worldPosition) {
#if SPOT || POINT || POINT_COOKIE
    return normalize(_WorldSpaceLightPos0.xyz - worldPosition);
#else
    return _WorldSpaceLightPos0.xyz;
#endif
}

// Cloth is lit through: alike from both sides, wherever the light stands.
#if LIT_THROUGH
#define CutCosine abs
#else
#define CutCosine(cosine) max(cosine, 0.0)
#endif

mediump vec3 LambertLight(vec3 worldPosition, mediump vec3 normal) {
    return _LightColor0.rgb * (2.0 * CutCosine(dot(normal, ToLight(worldPosition))));
}

// Ambient light, light probes and the least important lights, as spherical harmonics of order 2.
uniform vec4 ulmar_SHAr, ulmar_SHAg, ulmar_SHAb, ulmar_SHBr, ulmar_SHBg, ulmar_SHBb, ulmar_SHC;

vec3 HarmonicLight(vec3 normal) {
    vec4 linear = vec4(normal, 1.0);
    vec4 quadratic = normal.xyzz * normal.yzzx;
    vec3 light = vec3(dot(ulmar_SHAr, linear), dot(ulmar_SHAg, linear), dot(ulmar_SHAb, linear));
    light += vec3(dot(ulmar_SHBr, quadratic), dot(ulmar_SHBg, quadratic), dot(ulmar_SHBb, quadratic));
    light += ulmar_SHC.rgb * (normal.x * normal.x - normal.y * normal.y);
    return max(light, 0.0);
}

// In view space; w of a position is 0 for the direction to a directional light.
uniform vec4 ulmar_LightPosition0, ulmar_LightPosition1, ulmar_LightPosition2, ulmar_LightPosition3;
uniform vec4 ulmar_SpotDirection0, ulmar_SpotDirection1, ulmar_SpotDirection2, ulmar_SpotDirection3;
uniform vec4 ulmar_LightAtten0, ulmar_LightAtten1, ulmar_LightAtten2, ulmar_LightAtten3; // xy: cone; z: distance

// 0 beside a spot light's cone; 1 for all other lights.
float SpotCone(vec3 toLight, vec4 spotDirection, vec4 attenuation) {
    float cosine = dot(toLight, spotDirection.xyz) * inversesqrt(max(dot(toLight, toLight), 1e-6));
    return Saturate((max(cosine, 0.0) - attenuation.x) * attenuation.y);
}

// Four spot and point lights, one in each component. Their colours are doubled already.
uniform vec4 ulmar_4LightPosX0, ulmar_4LightPosY0, ulmar_4LightPosZ0, ulmar_4LightAtten0;
uniform vec4 ulmar_LightColor0, ulmar_LightColor1, ulmar_LightColor2, ulmar_LightColor3;

vec3 VertexLights(vec3 worldPosition, vec3 normal) {
    vec4 x = ulmar_4LightPosX0 - worldPosition.x;
    vec4 y = ulmar_4LightPosY0 - worldPosition.y;
    vec4 z = ulmar_4LightPosZ0 - worldPosition.z;
    vec4 distanceSquared = max(x * x + y * y + z * z, 1e-6);
    vec4 cosine = CutCosine((x * normal.x + y * normal.y + z * normal.z) * inversesqrt(distanceSquared));
    vec3 position = (ulmar_MatrixV * vec4(worldPosition, 1.0)).xyz;
    vec4 cone = vec4(SpotCone(ulmar_LightPosition0.xyz - position, ulmar_SpotDirection0, ulmar_LightAtten0),
                     SpotCone(ulmar_LightPosition1.xyz - position, ulmar_SpotDirection1, ulmar_LightAtten1),
                     SpotCone(ulmar_LightPosition2.xyz - position, ulmar_SpotDirection2, ulmar_LightAtten2),
                     SpotCone(ulmar_LightPosition3.xyz - position, ulmar_SpotDirection3, ulmar_LightAtten3));
    vec4 slope = distanceSquared * ulmar_4LightAtten0; // 25 at the light's range
    vec4 end = clamp((25.0 - slope) / 9.0, 0.0, 1.0);  // fades out from 0.8 times the range on, as pixel lights do
    vec4 light = cone * cosine * end / (1.0 + slope);
    return (mat4(ulmar_LightColor0, ulmar_LightColor1, ulmar_LightColor2, ulmar_LightColor3) * light).rgb;
}

uniform lowp sampler2D ulmar_Lightmap;    // all baked light
uniform lowp sampler2D ulmar_LightmapInd; // of dual lightmaps: only the indirect light
uniform vec4 ulmar_LightmapST;
uniform vec4 ulmar_LightmapFade;

vec2 LightmapCoord() { return _glesMultiTexCoord1.xy * ulmar_LightmapST.xy + ulmar_LightmapST.zw; }
mediump vec3 DecodeLightmap(lowp vec4 texel) { return 2.0 * texel.rgb; }
uniform lowp float _MainLightIsBaked;
// Adds the main light to the baked light. If it is baked too, a shadow subtracts it, down to the ambient light at most.
mediump vec3 AddMainLight(mediump vec3 baked, mediump vec3 direct, lowp float shadow, mediump vec3 ambient) {
    return max(baked + direct * (shadow - _MainLightIsBaked), min(baked, ambient));
}
// With dual lightmaps: 0 where lights are real-time, 1 where all light is baked.
float LightmapFade(float fadeDistance) { return Saturate(fadeDistance * ulmar_LightmapFade.z + ulmar_LightmapFade.w); }
