// Cloth that is seen from both sides. Light shines through it, so both are lit alike.
Shader "Sample/Sail" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }
        Cull Off

        Pass {
            Tags { "LightMode" = "ForwardBase" }

            #program
            #define LIT_THROUGH
            #include "OpaqueAlbedo.glsl"
            #include "ForwardBase.glsl"
            #endprogram
        }

        Pass {
            Tags { "LightMode" = "ForwardAdd" }
            Blend One One
            ZWrite Off
            ColorMask RGB
            Fog { Color (0, 0, 0, 0) }

            #program
            #define LIT_THROUGH
            #include "OpaqueAlbedo.glsl"
            #include "ForwardAdd.glsl"
            #endprogram
        }

        Pass {
            Tags { "LightMode" = "Vertex" }
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary Double, constant }
        }
    }

    Fallback "Diffuse"
}
