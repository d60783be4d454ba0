// The vertex stage of a quad that covers the target, as Graphics.Blit draws it.
#include "Common.glsl"

varying vec2 uv;

vec4 vertex() {
    uv = _glesMultiTexCoord0.xy;
    return ClipPosition();
}
