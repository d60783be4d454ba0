// Softens collected shadows with a kernel that turns from pixel to pixel, which trades banding for noise.
Shader "Hidden/Shadow-ScreenBlurRotated" {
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
            uniform lowp sampler2D ulmar_RandomRotation16; // 16 by 16 rotation matrices

            vec4 fragment() {
                vec4 rotation = texture2D(ulmar_RandomRotation16, gl_FragCoord.xy / 16.0) * 2.0 - 1.0;
                return BlurShadow(mat2(rotation));
            }
            #endprogram
        }
    }
}
