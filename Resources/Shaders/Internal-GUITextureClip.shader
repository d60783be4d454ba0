// The backgrounds and images of the immediate-mode GUI.
Shader "Hidden/Internal-GUITextureClip" {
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

            vec4 fragment() { return color * texture2D(_MainTex, uv) * vec4(1.0, 1.0, 1.0, Visibility()); }
            #endprogram
        }
    }
}
