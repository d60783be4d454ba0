// The vertex stage of the immediate-mode GUI. The clip rectangle maps onto the opaque inside of the clip texture.
#include "Common.glsl"

uniform mat4 _GUIClipTextureMatrix;
uniform lowp sampler2D _GUIClipTexture;

varying vec2 uv;
varying vec2 clipUV;
varying lowp vec4 color;

vec4 vertex() {
    uv = MainTexCoord();
    clipUV = (_GUIClipTextureMatrix * _glesVertex).xy;
    color = _glesColor;
    return ClipPosition();
}

// In fragment()
float Visibility() { return texture2D(_GUIClipTexture, clipUV).a; }
