// The light at a vertex of a terrain's grass and trees. The shader defines Shade, which lights its surface by one light.
// LAMP is defined for the ForwardAdd pass, and VERTEX_PATH where all lights are those of fixed-function lighting.
#if LAMP
#variants DIRECTIONAL | DIRECTIONAL_COOKIE | SPOT | POINT | POINT_COOKIE
#endif
#include "Lighting.glsl"

#if VERTEX_PATH
uniform vec4 glstate_lightmodel_ambient; // half the ambient light

vec3 FixedFunctionLight(vec3 position, vec3 normal, vec4 light, vec4 spotDirection, vec4 attenuation, vec4 color) {
    vec3 toLight = light.xyz - position * light.w;
    float distanceSquared = max(dot(toLight, toLight), 1e-6);
    float strength = SpotCone(toLight, spotDirection, attenuation) / (1.0 + distanceSquared * attenuation.z);
    return Shade(normal, toLight * inversesqrt(distanceSquared), color.rgb) * strength;
}

vec3 AmbientLight(vec3 worldPosition, vec3 normal) { return 2.0 * glstate_lightmodel_ambient.rgb; }

vec3 DirectLight(vec3 worldPosition, vec3 worldNormal) {
    vec3 position = (ulmar_MatrixV * vec4(worldPosition, 1.0)).xyz;
    vec3 normal = (ulmar_MatrixV * vec4(worldNormal, 0.0)).xyz;
    return FixedFunctionLight(position, normal, ulmar_LightPosition0, ulmar_SpotDirection0, ulmar_LightAtten0,
                              ulmar_LightColor0) +
           FixedFunctionLight(position, normal, ulmar_LightPosition1, ulmar_SpotDirection1, ulmar_LightAtten1,
                              ulmar_LightColor1) +
           FixedFunctionLight(position, normal, ulmar_LightPosition2, ulmar_SpotDirection2, ulmar_LightAtten2,
                              ulmar_LightColor2) +
           FixedFunctionLight(position, normal, ulmar_LightPosition3, ulmar_SpotDirection3, ulmar_LightAtten3,
                              ulmar_LightColor3);
}
#else
vec3 AmbientLight(vec3 worldPosition, vec3 normal) {
#if VERTEXLIGHT_ON
    return HarmonicLight(normal) + VertexLights(worldPosition, normal);
#else
    return HarmonicLight(normal);
#endif
}

vec3 DirectLight(vec3 worldPosition, vec3 normal) {
    return Shade(normal, ToLight(worldPosition), _LightColor0.rgb);
}
#endif
