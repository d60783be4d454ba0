// A terrain's ground with its first four splats. The vertex-lit path shows the base map.
Shader "Nature/Terrain/Diffuse" {
    Properties {
        _Control ("Alphamap", 2D) = "red" {}
        _Splat0 ("Splat 0", 2D) = "white" {}
        _Splat1 ("Splat 1", 2D) = "white" {}
        _Splat2 ("Splat 2", 2D) = "white" {}
        _Splat3 ("Splat 3", 2D) = "white" {}
        _MainTex ("Base Map", 2D) = "white" {}
        _Color ("Color of the Base Map", Color) = (1, 1, 1, 1)
    }
    SubShader {
        Tags { "SplatCount" = "4" "Queue" = "Geometry-100" "RenderType" = "Opaque" }
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            #program
            #include "Splats.glsl"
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
            #include "Splats.glsl"
            #include "ForwardAdd.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "PrePassBase" }
            Fog { Mode Off }
            #program
            #include "PrePassBase.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "PrePassFinal" }
            ZWrite Off
            #program
            #include "Splats.glsl"
            #include "PrePassFinal.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "Vertex" }
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { Combine texture * primary Double, primary }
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
            SetTexture [_MainTex] { Combine texture * previous Double, previous }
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
