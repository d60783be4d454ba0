// Softens collected shadows with a fixed kernel.
Shader "Hidden/Shadow-ScreenBlur" {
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
            #include "BlurShadows.glsl"

            vec4 fragment() { return BlurShadow(mat2(1.0)); }
            #endprogram
        }
    }
}
