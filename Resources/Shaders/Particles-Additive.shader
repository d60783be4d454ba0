// Light that adds to what is behind it: the texture times the particle's colour, weighted by their alpha.
Shader "Particles/Additive" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Softness ("Distance over which it fades into what is behind it", Float) = 0.5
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
            #variants - | SOFTPARTICLES_ON
            #include "Particle.glsl"
            #endprogram
        }
    }
}
