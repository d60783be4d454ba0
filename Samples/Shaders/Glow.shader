// A surface that shines by itself, such as a lit window. It casts no shadow, so a lamp may stand inside it.
Shader "Sample/Glow" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }

        Pass {
            #program
            #define TILED
            #include "Textured.glsl"

            vec4 fragment() { return vec4(texture2D(_MainTex, uv).rgb * _Color.rgb, 1.0); }
            #endprogram
        }
    }
}
