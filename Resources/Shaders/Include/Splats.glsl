// Four of a terrain's textures, weighed by the channels of an alphamap. The coordinates run across the terrain.
#include "Common.glsl"

uniform lowp sampler2D _Control, _Splat0, _Splat1, _Splat2, _Splat3;
uniform vec4 _Splat0_ST, _Splat1_ST, _Splat2_ST, _Splat3_ST;

mediump vec4 Albedo(vec2 coord) {
    lowp vec4 weights = texture2D(_Control, coord);
    mediump vec3 color = weights.r * texture2D(_Splat0, coord * _Splat0_ST.xy + _Splat0_ST.zw).rgb;
    color += weights.g * texture2D(_Splat1, coord * _Splat1_ST.xy + _Splat1_ST.zw).rgb;
    color += weights.b * texture2D(_Splat2, coord * _Splat2_ST.xy + _Splat2_ST.zw).rgb;
    color += weights.a * texture2D(_Splat3, coord * _Splat3_ST.xy + _Splat3_ST.zw).rgb;
    return vec4(color, 1.0);
}
