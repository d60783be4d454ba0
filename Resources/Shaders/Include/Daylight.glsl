// The ambient light and the strongest directional light, in world space: all that lights grass and trees. With
// VERTEX_PATH they come from the values of fixed-function lighting.
#include "Lighting.glsl"

#if VERTEX_PATH
uniform vec4 glstate_lightmodel_ambient; // half the ambient light
uniform vec4 ulmar_LightPosition0;       // in view space; w is 0 for a direction

vec3 AmbientLight(vec3 normal) { return 2.0 * glstate_lightmodel_ambient.rgb; }
vec3 ToSun() { return (vec4(ulmar_LightPosition0.xyz, 0.0) * ulmar_MatrixV).xyz; }
vec3 SunColor() { return ulmar_LightColor0.rgb * (1.0 - ulmar_LightPosition0.w); }
#else
vec3 AmbientLight(vec3 normal) { return HarmonicLight(normal); }
vec3 ToSun() { return _WorldSpaceLightPos0.xyz; }
vec3 SunColor() { return _LightColor0.rgb; }
#endif
