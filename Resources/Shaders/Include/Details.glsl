// A terrain's grass and small meshes, lit at their vertices, or by the ground's lightmap at their feet. With WAVING the
// wind moves a vertex by its alpha; with BILLBOARD its tangent says where it lies in a quad that faces the camera.
#if !VERTEX_PATH && !LAMP
#variants - | VERTEXLIGHT_ON | LIGHTMAP_ON
#variants - | SHADOWS_SCREEN | SHADOWS_SCREEN SHADOWS_NATIVE
#endif
mediump vec3 Shade(vec3 normal, vec3 toLight, mediump vec3 color) {
    return color * (2.0 * max(dot(normal, toLight), 0.0));
}
#include "PlantLight.glsl"
#if LAMP && SPOT
#variants - | SHADOWS_DEPTH | SHADOWS_DEPTH SHADOWS_NATIVE
#elif LAMP && (POINT || POINT_COOKIE)
#variants - | SHADOWS_CUBE
#elif LAMP
#variants - | SHADOWS_SCREEN | SHADOWS_SCREEN SHADOWS_NATIVE
#endif
#include "Shadows.glsl"

uniform vec4 _CameraPosition;  // relative to the terrain; w: 1 / the squared detail distance
uniform vec4 _WaveAndDistance; // time from 0 to 2 pi, waves per unit, amplitude, the squared detail distance
uniform vec4 _CameraRight, _CameraUp;
uniform mediump vec4 _WavingTint;
uniform mediump float _Cutoff;

varying vec4 uv; // xy: in the atlas; zw: in the lightmap
varying vec3 worldPosition;
varying mediump vec4 ambientAndFade;
varying mediump vec3 directLight;
varying mediump vec3 bakedTint;
varying vec4 lightCoord;

// The wind's force, from -1 to 1. Waves of unrelated lengths cross each other, so that gusts don't seem to repeat.
// The time's factors are whole numbers: when it starts anew, no wave jumps.
float Gust(vec2 ground) {
    vec3 along = ground.x * vec3(1.9, 0.7, 4.3) + ground.y * vec3(0.8, 2.3, -3.1);
    vec3 waves = sin(along * _WaveAndDistance.y - _WaveAndDistance.x * vec3(61.0, 83.0, 157.0));
    return dot(waves, vec3(0.5, 0.3, 0.2));
}

vec4 vertex() {
    vec4 position = _glesVertex;
    vec3 fromCamera = position.xyz - _CameraPosition.xyz;
    float fade = Saturate(3.0 * (1.0 - dot(fromCamera, fromCamera) * _CameraPosition.w));
    mediump vec3 tint = _glesColor.rgb;
#if BILLBOARD
    position.xyz += (_CameraRight.xyz * _glesTANGENT.x + _CameraUp.xyz * _glesTANGENT.y) * fade;
    fade = 1.0;
#endif
#if WAVING
    const vec2 kSway = vec2(0.05, 0.02); // displacement at an amplitude of 1
    float gust = Gust(_glesVertex.xz);
    position.xz += kSway * (gust * _WaveAndDistance.z * _glesColor.a);
    tint *= mix(vec3(1.0), 2.0 * _WavingTint.rgb, Saturate(gust));
#endif
    vec4 clipPosition = glstate_matrix_mvp * position;
    vec3 world = (_Object2World * position).xyz;
    vec3 normal = WorldNormal();
#if LIGHTMAP_ON
    uv = vec4(_glesMultiTexCoord0.xy, LightmapCoord());
    bakedTint = tint;
#else
    uv = vec4(_glesMultiTexCoord0.xy, 0.0, 0.0);
#endif
    worldPosition = world;
    directLight = tint * DirectLight(world, normal);
#if LAMP
    ambientAndFade = vec4(0.0, 0.0, 0.0, fade);
    lightCoord = _LightMatrix0 * vec4(world, 1.0);
#else
    ambientAndFade = vec4(tint * AmbientLight(world, normal), fade);
#endif
    PrepareShadow(world, clipPosition);
    return clipPosition;
}

vec4 fragment() {
    lowp vec4 texel = texture2D(_MainTex, uv.xy);
    lowp float shadow = ReceiveShadow(worldPosition, vec3(0.0, 1.0, 0.0));
#if LAMP
    mediump vec3 light = directLight * (LightAttenuation(lightCoord) * shadow);
#elif LIGHTMAP_ON
    mediump vec3 light = bakedTint * DecodeLightmap(texture2D(ulmar_Lightmap, uv.zw));
#if !VERTEX_PATH // there, the ground has only its lightmap too
    light = AddMainLight(light, directLight, shadow, ambientAndFade.rgb);
#endif
#else
    mediump vec3 light = ambientAndFade.rgb + directLight * shadow;
#endif
#if WAVING
    if (texel.a * ambientAndFade.a < _Cutoff) discard;
#endif
    return vec4(texel.rgb * light, 1.0);
}
