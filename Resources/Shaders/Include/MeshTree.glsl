// The program of a tree that is drawn as a mesh.
#include "Daylight.glsl"
#include "Tree.glsl"

varying vec2 uv;
varying mediump vec3 light;

vec4 vertex() {
    vec3 normal = WorldNormal();
    uv = MainTexCoord();
    light = AmbientLight(normal) + FoliageLight(normal, ToSun(), SunColor());
    light *= _glesColor.rgb * _Color.rgb;
    return glstate_matrix_mvp * DeformedVertex();
}

vec4 fragment() {
    lowp vec4 texel = texture2D(_MainTex, uv);
    if (texel.a < _Cutoff) discard;
    return vec4(texel.rgb * light, 1.0);
}
