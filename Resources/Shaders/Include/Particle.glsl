// Both stages of a particle's program. A soft particle fades where it meets what is solid, in place of a hard line.
#include "Common.glsl"

#if SOFTPARTICLES_ON
uniform mat4 glstate_matrix_projection;
uniform float _Softness;
varying vec3 screenCoord;
varying float viewDistance;

vec4 ParticleClipPosition() {
    vec4 clip = ClipPosition();
    screenCoord = ScreenCoord(clip);
    viewDistance = -ViewPosition().z;
    return clip;
}
#define ClipPosition ParticleClipPosition
#endif

#define TILED
#include "Textured.glsl"

vec4 fragment() {
    vec4 shown = texture2D(_MainTex, uv) * color * _Color;
#if SOFTPARTICLES_ON
    vec2 place = screenCoord.xy / screenCoord.z;
    bool isOrthographic = glstate_matrix_projection[3][3] == 1.0;
    float behind = isOrthographic ? mix(_ProjectionParams.y, _ProjectionParams.z, texture2D(_CameraDepthTexture, place).r)
                                  : SceneDepth01(place) * _ProjectionParams.z;
    shown.a *= Saturate((behind - viewDistance) / max(_Softness, 0.001));
#endif
    return shown;
}
