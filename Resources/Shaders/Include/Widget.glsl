// The vertex stage of the widget toolkit's shaders, and their clipping. The packer makes a variant of each such shader
// for every way to clip (Packer/Toolkit/ClipVariants.h), by defining:
//     CLIP_REGION_0 to CLIP_REGION_3   one for each nested rectangle, the innermost first
//     CLIP_MASK                        one rectangle, with the alpha of _ClipTex stretched over it
//     CLIP_LEGACY                      one rectangle, given as the main texture's scale and offset
// Rectangles are in the panel's space. Inside one its clip coordinates go from -1 to 1.
#include "Common.glsl"

varying vec2 uv;
varying lowp vec4 color;
varying vec2 clipCoord0;
varying vec2 clipCoord1;
varying vec2 clipCoord2;
varying vec2 clipCoord3;

// A range is the offset (xy) and scale (zw) to clip coordinates. The arguments are the edges' sharpness (xy), and the
// sine and cosine of the panel's rotation against the rectangle (zw).
uniform vec4 _ClipRange0;
uniform vec4 _ClipRange1;
uniform vec4 _ClipRange2;
uniform vec4 _ClipRange3;
uniform vec4 _ClipArgs0;
uniform vec4 _ClipArgs1;
uniform vec4 _ClipArgs2;
uniform vec4 _ClipArgs3;
uniform vec4 _ClipSharpness;
uniform lowp sampler2D _ClipTex;
uniform vec4 _WorldToPanelX; // rows of the matrix
uniform vec4 _WorldToPanelY;

// The mesh is in the panel's space, but under a non-uniform scale its renderer draws a scaled copy.
vec2 PanelPosition() {
    vec4 world = vec4(WorldPosition(), 1.0);
    return vec2(dot(_WorldToPanelX, world), dot(_WorldToPanelY, world));
}

vec2 ClipCoord(vec4 range, vec2 sinCos) {
    vec2 point = PanelPosition();
    vec2 turned = point * sinCos.y + vec2(-point.y, point.x) * sinCos.x;
    return turned * range.zw + range.xy;
}

vec4 vertex() {
    uv = _glesMultiTexCoord0.xy;
    color = _glesColor;
#if CLIP_REGION_0
    clipCoord0 = ClipCoord(_ClipRange0, _ClipArgs0.zw);
#endif
#if CLIP_REGION_1
    clipCoord1 = ClipCoord(_ClipRange1, _ClipArgs1.zw);
#endif
#if CLIP_REGION_2
    clipCoord2 = ClipCoord(_ClipRange2, _ClipArgs2.zw);
#endif
#if CLIP_REGION_3
    clipCoord3 = ClipCoord(_ClipRange3, _ClipArgs3.zw);
#endif
#if CLIP_MASK
    clipCoord0 = PanelPosition() * _ClipRange0.zw + _ClipRange0.xy;
#endif
#if CLIP_LEGACY
    clipCoord0 = PanelPosition() * _MainTex_ST.xy + _MainTex_ST.zw;
#endif
    return ClipPosition();
}

float Fade(vec2 coord, vec2 sharpness) {
    vec2 inside = (1.0 - abs(coord)) * sharpness;
    return Saturate(min(inside.x, inside.y));
}

// How much of the fragment is left, from 0 to 1.
float Unclipped() {
    float share = 1.0;
#if CLIP_REGION_0
    share = Fade(clipCoord0, _ClipArgs0.xy);
#endif
#if CLIP_REGION_1
    share = min(share, Fade(clipCoord1, _ClipArgs1.xy));
#endif
#if CLIP_REGION_2
    share = min(share, Fade(clipCoord2, _ClipArgs2.xy));
#endif
#if CLIP_REGION_3
    share = min(share, Fade(clipCoord3, _ClipArgs3.xy));
#endif
#if CLIP_MASK
    share = texture2D(_ClipTex, clipCoord0 * 0.5 + 0.5).a * step(max(abs(clipCoord0.x), abs(clipCoord0.y)), 1.0);
#endif
#if CLIP_LEGACY
    share = Fade(clipCoord0, _ClipSharpness.xy);
#endif
    return share;
}
