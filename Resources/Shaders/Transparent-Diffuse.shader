// A matte surface that is blended by its alpha. It neither casts nor receives shadows.
Shader "Transparent/Diffuse" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        LOD 200
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZWrite Off

        Pass {
            Name "Forward"
            Tags { "LightMode" = "ForwardBase" }

            #program
            #define TRANSPARENT
            #include "TintedAlbedo.glsl"
            #include "ForwardBase.glsl"
            #endprogram
        }

        Pass {
            Name "Forward"
            Tags { "LightMode" = "ForwardAdd" }
            Blend SrcAlpha One
            ColorMask RGB
            Fog { Color (0, 0, 0, 0) }

            #program
            #define TRANSPARENT
            #include "TintedAlbedo.glsl"
            #include "ForwardAdd.glsl"
            #endprogram
        }

        Pass {
            Tags { "LightMode" = "Vertex" }
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { Combine texture * primary Double, texture * primary }
        }

        Pass {
            Tags { "LightMode" = "VertexLM" }
            BindChannels {
                Bind "Vertex", Vertex
                Bind "TexCoord1", TexCoord0
                Bind "TexCoord", TexCoord1
            }
            SetTexture [ulmar_Lightmap] {
                Matrix [ulmar_LightmapMatrix]
                ConstantColor [_Color]
                Combine texture * constant, constant
            }
            SetTexture [_MainTex] { Combine texture * previous Double, texture * previous }
        }
    }
}
