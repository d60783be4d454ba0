// A widget's texture times its vertex colour, both multiplied by their alpha already.
Shader "Unlit/Premultiplied Colored" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend One OneMinusSrcAlpha
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Widget.glsl"

            vec4 fragment() { return texture2D(_MainTex, uv) * color * Unclipped(); }
            #endprogram
        }
    }
}
