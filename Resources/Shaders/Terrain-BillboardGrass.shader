// A terrain's grass that faces the camera and waves.
Shader "Hidden/TerrainEngine/Details/BillboardWavingDoublePass" {
    Properties {
        _MainTex ("Atlas", 2D) = "white" {}
        _Cutoff ("Alpha Cutoff", Float) = 0.5
    }
    SubShader {
        Tags { "Queue" = "Geometry+200" "RenderType" = "GrassBillboard" "IgnoreProjector" = "True" }
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            Cull Off
            #program
            #define BILLBOARD
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "ForwardAdd" }
            Blend One One
            ZWrite Off
            ColorMask RGB
            Fog { Color (0, 0, 0, 0) }
            Cull Off
            #program
            #define LAMP
            #define BILLBOARD
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "Vertex" }
            Cull Off
            #program
            #define VERTEX_PATH
            #define BILLBOARD
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "VertexLM" }
            Cull Off
            #program
            #define VERTEX_PATH
            #define LIGHTMAP_ON
            #define BILLBOARD
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
    }
}
