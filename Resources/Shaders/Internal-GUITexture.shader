// The shader of DrawGUITexture. A vertex colour of 0.5 shows the texture unchanged.
Shader "Hidden/Internal-GUITexture" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Overlay" }
        Blend SrcAlpha OneMinusSrcAlpha
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #define TILED
            #include "Textured.glsl"

            vec4 fragment() { return 2.0 * color * texture2D(_MainTex, uv); }
            #endprogram
        }
    }
}
