// The mesh's channels and the engine's values, under the names by which the device finds them. Declaring them costs
// nothing: a program keeps only what it uses.
//
// Small meshes that share a material are merged before they are drawn. Their positions, normals and tangents are then in
// world space, and the matrices agree with that.

attribute vec4 _glesVertex;
attribute vec3 _glesNormal;
attribute lowp vec4 _glesColor;
attribute vec4 _glesMultiTexCoord0;
attribute vec4 _glesMultiTexCoord1;
attribute vec4 _glesTANGENT;

uniform mat4 glstate_matrix_mvp;
uniform mat4 glstate_matrix_modelview0;
uniform mat4 _Object2World;
uniform mat4 ulmar_MatrixV;  // world to view space, which looks down -Z
uniform mat4 _WorldToCamera; // the camera's own space looks down +Z
uniform mat4 _CameraToWorld;

uniform vec3 _WorldSpaceCameraPos;
uniform vec4 _ProjectionParams; // -1 when the image is flipped, near, far, 1 / far
uniform vec4 _ZBufferParams;
uniform vec4 _Time;

uniform lowp sampler2D _MainTex;
uniform vec4 _MainTex_ST; // scale and offset
uniform mediump vec4 _Color;
uniform highp sampler2D _CameraDepthTexture;

// For vertex()

vec4 ClipPosition() { return glstate_matrix_mvp * _glesVertex; }
vec3 ViewPosition() { return (glstate_matrix_modelview0 * _glesVertex).xyz; }
vec3 WorldPosition() { return (_Object2World * _glesVertex).xyz; }
// Renderers bake non-uniform scale into their meshes, so the inverse transpose is not needed.
vec3 WorldNormal() { return normalize((_Object2World * vec4(_glesNormal, 0.0)).xyz); }
vec2 MainTexCoord() { return _glesMultiTexCoord0.xy * _MainTex_ST.xy + _MainTex_ST.zw; }

// For texture2DProj on a texture that covers the viewport. gl_FragCoord differs: on Metal it counts from the top.
vec3 ScreenCoord(vec4 clip) { return vec3(0.5 * (vec2(clip.x, clip.y * _ProjectionParams.x) + clip.w), clip.w); }

// For both stages

float Saturate(float x) { return clamp(x, 0.0, 1.0); }
mediump float Luminance(mediump vec3 color) { return dot(color, vec3(0.22, 0.707, 0.071)); }

// The distance of the scene along the view axis, as a fraction of the far plane's.
float SceneDepth01(vec2 uv) {
    return 1.0 / (_ZBufferParams.x * texture2D(_CameraDepthTexture, uv).r + _ZBufferParams.y);
}

// A value from 0 to 1 in two or four 8-bit channels.
vec2 EncodeFloatRG(float value) {
    vec2 digits = fract(vec2(1.0, 255.0) * clamp(value, 0.0, 0.99999));
    return vec2(digits.x - digits.y / 255.0, digits.y);
}
float DecodeFloatRG(vec2 digits) { return dot(digits, vec2(1.0, 1.0 / 255.0)); }
vec4 EncodeFloatRGBA(float value) {
    vec4 digits = fract(vec4(1.0, 255.0, 65025.0, 16581375.0) * clamp(value, 0.0, 0.99999));
    return digits - vec4(digits.yzw, 0.0) / 255.0;
}
float DecodeFloatRGBA(vec4 digits) { return dot(digits, 1.0 / vec4(1.0, 255.0, 65025.0, 16581375.0)); }

// A texel of _CameraDepthNormalsTexture: the view-space normal in stereographic projection, and the linear depth.
vec4 EncodeDepthNormal(float depth01, vec3 viewNormal) {
    const float kProjectionScale = 1.7777; // leaves room for normals that face away, which perspective can show
    vec2 projected = viewNormal.xy / (max(viewNormal.z + 1.0, 0.001) * kProjectionScale);
    return vec4(projected * 0.5 + 0.5, EncodeFloatRG(depth01));
}
