// Copies a texture as it is.
Shader "Hidden/BlitCopy" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "FullScreen.glsl"

            vec4 fragment() { return texture2D(_MainTex, uv); }
            #endprogram
        }
    }
}
