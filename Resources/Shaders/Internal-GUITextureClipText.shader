// The text of the immediate-mode GUI, in its vertex colour. A font's texture holds only coverage, in alpha.
Shader "Hidden/Internal-GUITextureClipText" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
        _GUIClipTexture ("Clip", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Overlay" }
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "GUIClip.glsl"

            vec4 fragment() { return color * vec4(1.0, 1.0, 1.0, texture2D(_MainTex, uv).a * Visibility()); }
            #endprogram
        }
    }
}
