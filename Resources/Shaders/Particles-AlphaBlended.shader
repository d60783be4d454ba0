// Matter that covers what is behind it: the texture times the particle's colour. Its renderer should sort.
Shader "Particles/Alpha Blended" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Softness ("Distance over which it fades into what is behind it", Float) = 0.5
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZWrite Off
        Cull Off

        Pass {
            #program
            #variants - | SOFTPARTICLES_ON
            #include "Particle.glsl"
            #endprogram
        }
    }
}
