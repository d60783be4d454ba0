// The program of a tree that is drawn as a mesh.
#if !VERTEX_PATH && !LAMP
#variants - | VERTEXLIGHT_ON
#endif
#include "Tree.glsl"
#include "PlantLight.glsl"

varying vec2 uv;
varying mediump vec3 light;
varying vec4 lightCoord;

vec4 vertex() {
    vec4 position = DeformedVertex();
    vec3 world = (_Object2World * position).xyz;
    vec3 normal = WorldNormal();
    uv = MainTexCoord();
    light = DirectLight(world, normal);
#if LAMP
    lightCoord = _LightMatrix0 * vec4(world, 1.0);
#else
    light += AmbientLight(world, normal);
#endif
    light *= _glesColor.rgb * _Color.rgb;
    return glstate_matrix_mvp * position;
}

vec4 fragment() {
    lowp vec4 texel = texture2D(_MainTex, uv);
    if (texel.a < _Cutoff) discard;
#if LAMP
    return vec4(texel.rgb * light * LightAttenuation(lightCoord), 1.0);
#else
    return vec4(texel.rgb * light, 1.0);
#endif
}
