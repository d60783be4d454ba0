// A tree that a terrain can bend and turn into a billboard. It casts shadows but receives none, as its billboard can't.
Shader "Nature/Soft Occlusion" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Alpha Cutoff", Range(0.01, 1)) = 0.5
        _Scale ("Scale", Vector) = (1, 1, 1, 1)
        _SquashAmount ("Squash", Float) = 1
    }
    SubShader {
        Tags { "Queue" = "AlphaTest" "RenderType" = "TreeTransparentCutout" "IgnoreProjector" = "True" }
        Cull Off
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            #program
            #include "MeshTree.glsl"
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
            #include "MeshTree.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "Vertex" }
            #program
            #define VERTEX_PATH
            #include "MeshTree.glsl"
            #endprogram
        }
        Pass {
            Name "ShadowCaster"
            Tags { "LightMode" = "ShadowCaster" }
            Offset 2, 1
            Fog { Mode Off }
            #program
            #define DEFORMED_CUTOUT
            #include "Tree.glsl"
            #include "ShadowCaster.glsl"
            #endprogram
        }
    }
    Dependency "BillboardShader" = "Hidden/Nature/Soft Occlusion Imposter"
}
