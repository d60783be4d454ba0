// The vertex stage of unlit geometry with a colour and a texture coordinate.
#include "Common.glsl"

varying vec2 uv;
varying lowp vec4 color;

vec4 vertex() {
#if TILED
    uv = MainTexCoord();
#else
    uv = _glesMultiTexCoord0.xy;
#endif
    color = _glesColor;
    return ClipPosition();
}
