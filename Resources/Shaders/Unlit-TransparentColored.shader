// A widget's texture times its vertex colour.
Shader "Unlit/Transparent Colored" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Widget.glsl"

            vec4 fragment() { return texture2D(_MainTex, uv) * color * vec4(1.0, 1.0, 1.0, Unclipped()); }
            #endprogram
        }
    }
}
