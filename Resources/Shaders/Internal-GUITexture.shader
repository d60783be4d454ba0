// What DrawGUITexture draws with. A vertex colour of 0.5 leaves the texture as it is.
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
