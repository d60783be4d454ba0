// A matte, opaque surface: the shader of the default material. Others fall back on it for their shadow passes.
Shader "Diffuse" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }
        LOD 200

        Pass {
            Name "Forward"
            Tags { "LightMode" = "ForwardBase" }

            #program
            #include "OpaqueAlbedo.glsl"
            #include "ForwardBase.glsl"
            #endprogram
        }

        Pass {
            Name "Forward"
            Tags { "LightMode" = "ForwardAdd" }
            Blend One One
            ZWrite Off
            ColorMask RGB
            Fog { Color (0, 0, 0, 0) }

            #program
            #include "OpaqueAlbedo.glsl"
            #include "ForwardAdd.glsl"
            #endprogram
        }

        Pass {
            Name "PrePass"
            Tags { "LightMode" = "PrePassBase" }
            Fog { Mode Off }

            #program
            #include "PrePassBase.glsl"
            #endprogram
        }

        Pass {
            Name "PrePass"
            Tags { "LightMode" = "PrePassFinal" }
            ZWrite Off

            #program
            #include "OpaqueAlbedo.glsl"
            #include "PrePassFinal.glsl"
            #endprogram
        }

        Pass {
            Tags { "LightMode" = "Vertex" }
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary Double, constant }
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
            SetTexture [_MainTex] { ConstantColor (1, 1, 1, 1) Combine texture * previous Double, constant }
        }

        Pass {
            Tags { "LightMode" = "VertexLMRGBM" }
            BindChannels {
                Bind "Vertex", Vertex
                Bind "TexCoord1", TexCoord0
                Bind "TexCoord", TexCoord1
                Bind "TexCoord", TexCoord2
            }
            SetTexture [ulmar_Lightmap] { Matrix [ulmar_LightmapMatrix] Combine texture * texture alpha Double }
            SetTexture [_MainTex] { ConstantColor [_Color] Combine previous * constant, constant }
            SetTexture [_MainTex] { ConstantColor (1, 1, 1, 1) Combine texture * previous Quad, constant }
        }

        Pass {
            Name "ShadowCaster"
            Tags { "LightMode" = "ShadowCaster" }
            Cull Off
            Offset 2, 1
            Fog { Mode Off }

            #program
            #include "ShadowCaster.glsl"
            #endprogram
        }

        Pass {
            Name "ShadowCollector"
            Tags { "LightMode" = "ShadowCollector" }
            Fog { Mode Off }

            #program
            #include "ShadowCollector.glsl"
            #endprogram
        }
    }
}
