// A sky of one cube map.
Shader "Sky/Cube Map" {
    Properties {
        _Tint ("Tint", Color) = (1, 1, 1, 1)
        _Tex ("Cube Map", Cube) = "" {}
    }

    SubShader {
        Tags { "Queue" = "Background" "RenderType" = "Background" }
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Common.glsl"
            uniform lowp samplerCube _Tex;
            uniform mediump vec4 _Tint;
            varying vec3 direction;

            vec4 vertex() {
                direction = _glesVertex.xyz;
                return ClipPosition();
            }

            vec4 fragment() { return vec4(textureCube(_Tex, direction).rgb * _Tint.rgb, 1.0); }
            #endprogram
        }
    }
}
