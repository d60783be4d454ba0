// A terrain's grass meshes, which wave.
Shader "Hidden/TerrainEngine/Details/WavingDoublePass" {
    Properties {
        _MainTex ("Atlas", 2D) = "white" {}
        _Cutoff ("Alpha Cutoff", Float) = 0.5
    }
    SubShader {
        Tags { "Queue" = "Geometry+200" "RenderType" = "Grass" "IgnoreProjector" = "True" }
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            Cull Off
            #program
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
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "Vertex" }
            Cull Off
            #program
            #define VERTEX_PATH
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
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
    }
}
