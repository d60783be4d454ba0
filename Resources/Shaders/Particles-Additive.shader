// Light that adds to what is behind it: the texture times the particle's colour, weighted by their alpha.
Shader "Particles/Additive" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend SrcAlpha One
        ColorMask RGB
        ZWrite Off
        Cull Off
        Fog { Color (0, 0, 0, 0) }

        Pass {
            #program
            #define TILED
            #include "Textured.glsl"

            vec4 fragment() { return texture2D(_MainTex, uv) * color; }
            #endprogram
        }
    }
}
