// The elements of a lens flare, added over the whole scene.
Shader "Hidden/Internal-Flare" {
    SubShader {
        Tags { "RenderType" = "Overlay" }
        Blend One One
        ColorMask RGB
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Textured.glsl"
            uniform lowp sampler2D _FlareTexture;

            vec4 fragment() { return color * texture2D(_FlareTexture, uv); }
            #endprogram
        }
    }
}
