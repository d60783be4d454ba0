// Text in its vertex colour. A font's texture holds only coverage, in alpha.
Shader "GUI/Text Shader" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
        _Color ("Main Color", Color) = (1, 1, 1, 1)
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #define TILED
            #include "Textured.glsl"

            vec4 fragment() { return color * _Color * vec4(1.0, 1.0, 1.0, texture2D(_MainTex, uv).a); }
            #endprogram
        }
    }
}
