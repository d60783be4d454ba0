// Matter that covers what is behind it: the texture times the particle's colour. Its renderer should sort.
Shader "Particles/Alpha Blended" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZWrite Off
        Cull Off

        Pass {
            #program
            #define TILED
            #include "Textured.glsl"

            vec4 fragment() { return texture2D(_MainTex, uv) * color; }
            #endprogram
        }
    }
}
