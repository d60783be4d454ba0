// One light of the deferred path, drawn as a volume or a quad. The result is the diffuse light, with the luminance of
// the specular light in alpha.
#define DEFERRED
#variants DIRECTIONAL | DIRECTIONAL_COOKIE | SPOT | POINT | POINT_COOKIE
#if SPOT
#variants - | SHADOWS_DEPTH | SHADOWS_DEPTH SHADOWS_NATIVE | SHADOWS_DEPTH SHADOWS_NATIVE SHADOWS_SOFT
#elif POINT || POINT_COOKIE
#variants - | SHADOWS_CUBE | SHADOWS_CUBE SHADOWS_SOFT
#else
#variants - | SHADOWS_SCREEN
#endif
#include "Lighting.glsl"
#include "Shadows.glsl"

uniform lowp sampler2D _CameraNormalsTexture; // in world space; alpha is the specular exponent over 128
uniform vec4 _LightPos;                       // w: 1 / range^2
uniform vec4 _LightDir;
uniform mediump vec4 _LightColor;
uniform float _LightAsQuad;
uniform mat4 _ViewToWorld; // mirrors with the view, as _CameraToWorld doesn't

varying vec3 screenCoord;
varying vec3 ray; // in view space

vec4 vertex() {
    vec4 clipPosition = ClipPosition();
    screenCoord = ScreenCoord(clipPosition);
    ray = _LightAsQuad > 0.5 ? _glesNormal * vec3(1.0, 1.0, -1.0) : ViewPosition();
    return clipPosition;
}

lowp float Cookie(vec3 worldPosition) {
    const float kMipBias = -15.9; // screen-space derivatives jump at the edges of objects, most against the sky
    vec4 coord = _LightMatrix0 * vec4(worldPosition, 1.0);
#if SPOT
    return SpotCookie(coord.xy / min(coord.w, -1e-6), kMipBias) * (coord.w < 0.0 ? 1.0 : 0.0);
#elif POINT_COOKIE
    return textureCube(_LightTexture0, coord.xyz, kMipBias).a;
#elif DIRECTIONAL_COOKIE
    return texture2D(_LightTexture0, coord.xy, kMipBias).a;
#else
    return 1.0;
#endif
}

lowp float Shadow(vec3 worldPosition, mediump vec3 normal, vec2 uv) {
#if SHADOWS_SCREEN
    return texture2D(_ShadowMapTexture, uv).r;
#elif SHADOWS_DEPTH
    return DepthMapShadow(_World2Shadow * vec4(worldPosition, 1.0));
#elif SHADOWS_CUBE
    return CubeMapShadow(worldPosition - _LightPos.xyz, normal);
#else
    return 1.0;
#endif
}

mediump vec4 PrePassLight() {
    vec2 uv = screenCoord.xy / screenCoord.z;
    float viewDepth = SceneDepth01(uv) * _ProjectionParams.z;
    vec3 worldPosition = (_ViewToWorld * vec4(ray * (viewDepth / -ray.z), 1.0)).xyz;
    float fadeDistance = FadeDistance(worldPosition, viewDepth);

    mediump vec4 surface = texture2D(_CameraNormalsTexture, uv);
    mediump vec3 normal = normalize(surface.xyz * 2.0 - 1.0);

    mediump float attenuation = Cookie(worldPosition) * FadeShadow(Shadow(worldPosition, normal, uv), fadeDistance);
    attenuation *= 1.0 - LightmapFade(fadeDistance);
#if DIRECTIONAL || DIRECTIONAL_COOKIE
    vec3 toLight = -_LightDir.xyz;
#else
    vec3 toLight = _LightPos.xyz - worldPosition;
    attenuation *= RangeFalloff(dot(toLight, toLight) * _LightPos.w);
    toLight = normalize(toLight);
#endif

    mediump vec3 halfway = normalize(toLight + normalize(_WorldSpaceCameraPos - worldPosition));
    mediump float diffuse = max(dot(normal, toLight), 0.0);
    mediump float specular = pow(max(dot(normal, halfway), 0.001), surface.a * 128.0);
    return vec4(_LightColor.rgb * diffuse, Luminance(_LightColor.rgb) * specular) * attenuation;
}
