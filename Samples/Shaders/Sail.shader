// Cloth that is seen from both sides. The sun shines through it, so both are lit alike.
Shader "Sample/Sail" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }

        Pass {
            Tags { "LightMode" = "ForwardBase" }
            Cull Off

            #program
            #include "OpaqueAlbedo.glsl"
            #include "ForwardBase.glsl"
            #endprogram
        }
    }

    Fallback "Diffuse"
}
