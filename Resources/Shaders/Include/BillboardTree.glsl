// The program of a tree that is drawn as a billboard.
#include "Common.glsl"

uniform vec4 _TreeBillboardCameraRight, _TreeBillboardCameraPos;
uniform vec4 _TreeBillboardCameraUp;    // w: how far a quad stands before its trunk, in half widths
uniform vec4 _TreeBillboardCameraFront; // towards the viewer
uniform vec4 _TreeBillboardDistances;   // x: the squared tree distance

varying vec2 uv;
varying lowp vec3 tint;

vec4 vertex() {
    float fromMiddle = _glesMultiTexCoord0.y;
    vec2 fromRoot = _glesMultiTexCoord1.xy;
    // The quad tilts about its middle, which stays above the root.
    vec3 offset = vec3(0.0, fromRoot.y - fromMiddle, 0.0) + _TreeBillboardCameraUp.xyz * fromMiddle;
    offset += _TreeBillboardCameraRight.xyz * fromRoot.x;
    offset += _TreeBillboardCameraFront.xyz * (abs(fromRoot.x) * _TreeBillboardCameraUp.w);
    vec2 fromCamera = _glesVertex.xz - _TreeBillboardCameraPos.xz;
    offset *= step(dot(fromCamera, fromCamera), _TreeBillboardDistances.x);

    uv = vec2(_glesMultiTexCoord0.x, step(0.0, fromMiddle));
    tint = _glesColor.rgb;
    return glstate_matrix_mvp * vec4(_glesVertex.xyz + offset, 1.0);
}

vec4 fragment() {
    const float kBackground = 0.2; // the grey around a painted tree, which filtering mixes into its edges
    const float kMipBias = -1.0;  // given here, as the devices ignore a texture's own
    mediump vec4 texel = texture2D(_MainTex, uv, kMipBias);
    if (texel.a < 0.25) discard; // the rest writes depth, so that water behind a tree stays behind it
    texel.rgb = max(texel.rgb - kBackground * (1.0 - texel.a), 0.0) / texel.a;
    return vec4(texel.rgb * tint, texel.a);
}
