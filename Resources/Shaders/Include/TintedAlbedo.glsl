#include "Common.glsl"

mediump vec4 Albedo(vec2 coord) { return texture2D(_MainTex, coord) * _Color; }
