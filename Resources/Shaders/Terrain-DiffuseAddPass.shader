// Adds four more splats to a terrain's ground.
Shader "Hidden/TerrainEngine/Splatmap/Lightmap-AddPass" {
    Properties {
        _Control ("Alphamap", 2D) = "black" {}
        _Splat0 ("Splat 0", 2D) = "white" {}
        _Splat1 ("Splat 1", 2D) = "white" {}
        _Splat2 ("Splat 2", 2D) = "white" {}
        _Splat3 ("Splat 3", 2D) = "white" {}
        _MainTex ("Base Map", 2D) = "white" {}
    }
    SubShader {
        Tags { "SplatCount" = "4" "Queue" = "Geometry-100" "IgnoreProjector" = "True" }
        Blend One One
        ZWrite Off
        ColorMask RGB
        Fog { Color (0, 0, 0, 0) }
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            #program
            #include "Splats.glsl"
            #include "ForwardBase.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "ForwardAdd" }
            #program
            #include "Splats.glsl"
            #include "ForwardAdd.glsl"
            #endprogram
        }
        Pass {
            Tags { "LightMode" = "PrePassFinal" }
            #program
            #include "Splats.glsl"
            #include "PrePassFinal.glsl"
            #endprogram
        }
    }
}
