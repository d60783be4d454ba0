// A sprite's texture times its vertex colour, from both sides. The renderer supplies the texture.
Shader "Sprites/Default" {
    Properties {
        [PerRendererData] _MainTex ("Texture", 2D) = "white" {}
        _Color ("Main Color", Color) = (1, 1, 1, 1)
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend One OneMinusSrcAlpha
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #define TILED
            #include "Textured.glsl"

            vec4 fragment() {
                mediump vec4 texel = texture2D(_MainTex, uv) * color * _Color;
                return vec4(texel.rgb * texel.a, texel.a);
            }
            #endprogram
        }
    }
}
