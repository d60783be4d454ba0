// The tinted texture of an opaque surface. Whatever alpha the texture and the tint have, the picture gets 1: a canvas
// that shows it, as a map or a mirror, would have holes there.
#include "Common.glsl"

mediump vec4 Albedo(vec2 coord) { return vec4(texture2D(_MainTex, coord).rgb * _Color.rgb, 1.0); }
