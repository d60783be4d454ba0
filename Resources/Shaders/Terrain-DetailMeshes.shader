// A terrain's small meshes that stand still.
Shader "Hidden/TerrainEngine/Details/Vertexlit" {
    Properties {
        _MainTex ("Atlas", 2D) = "white" {}
        _Cutoff ("Alpha Cutoff", Float) = 0.5
    }
    SubShader {
        Tags { "Queue" = "Geometry+200" "RenderType" = "Opaque" "IgnoreProjector" = "True" }
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            #program
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "ForwardAdd" }
            Blend One One
            ZWrite Off
            ColorMask RGB
            Fog { Color (0, 0, 0, 0) }
            #program
            #define LAMP
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "Vertex" }
            #program
            #define VERTEX_PATH
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "VertexLM" }
            #program
            #define VERTEX_PATH
            #define LIGHTMAP_ON
            #include "Details.glsl"
            #endprogram
        }
    }
}
