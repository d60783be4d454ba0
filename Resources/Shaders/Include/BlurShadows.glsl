// Softens collected shadows with eight taps, each weighed by how close its depth is to the centre's.
#include "FullScreen.glsl"

uniform vec4 _BlurOffsets0, _BlurOffsets1, _BlurOffsets2, _BlurOffsets3;
uniform vec4 _BlurOffsets4, _BlurOffsets5, _BlurOffsets6, _BlurOffsets7;
uniform vec4 ulmar_ShadowBlurParams; // x: depth difference that ends a tap's weight; y: depth of the full kernel

float CollectedDepth(vec4 texel) { return 1.0 - DecodeFloatRG(texel.ba); }

// The tap's weighted shadow, and its weight.
vec2 Tap(vec2 offset, float centerDepth) {
    vec4 texel = texture2D(_MainTex, uv + offset);
    float weight = Saturate(1.0 - abs(CollectedDepth(texel) - centerDepth) / ulmar_ShadowBlurParams.x);
    return vec2(texel.r, 1.0) * weight;
}

vec4 BlurShadow(mat2 rotation) {
    vec4 center = texture2D(_MainTex, uv);
    float depth = CollectedDepth(center);
    mat2 kernel = rotation * Saturate(ulmar_ShadowBlurParams.y / max(depth, 1e-6));

    vec2 sum = vec2(center.r, 1.0);
    sum += Tap(kernel * _BlurOffsets0.xy, depth) + Tap(kernel * _BlurOffsets1.xy, depth);
    sum += Tap(kernel * _BlurOffsets2.xy, depth) + Tap(kernel * _BlurOffsets3.xy, depth);
    sum += Tap(kernel * _BlurOffsets4.xy, depth) + Tap(kernel * _BlurOffsets5.xy, depth);
    sum += Tap(kernel * _BlurOffsets6.xy, depth) + Tap(kernel * _BlurOffsets7.xy, depth);
    return vec4(sum.x / sum.y, center.gba);
}
