// A label in its vertex colour. Its font's texture holds only coverage, in alpha.
Shader "Unlit/Text" {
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

            vec4 fragment() { return vec4(color.rgb, color.a * texture2D(_MainTex, uv).a * Unclipped()); }
            #endprogram
        }
    }
}
