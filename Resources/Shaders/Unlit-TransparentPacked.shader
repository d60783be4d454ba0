// A label whose font keeps each glyph in one channel of its texture. The vertex colour is 0.49 times the label's, plus
// 0.51 in the glyph's channel.
Shader "Unlit/Transparent Packed" {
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

            vec4 fragment() {
                mediump vec4 channel = step(0.5, color);
                mediump vec4 tint = clamp((color - channel * 0.51) / 0.49, 0.0, 1.0);
                return vec4(tint.rgb, tint.a * Saturate(dot(texture2D(_MainTex, uv), channel)) * Unclipped());
            }
            #endprogram
        }
    }
}
