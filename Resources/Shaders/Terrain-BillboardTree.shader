// A terrain's far trees: quads that show the imposter texture, turned as the camera was that painted it.
Shader "Hidden/TerrainEngine/BillboardTree" {
    Properties {
        _MainTex ("Imposters", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent-100" "RenderType" = "TreeBillboard" "IgnoreProjector" = "True" }
        Pass {
            Blend SrcAlpha OneMinusSrcAlpha
            Cull Off
            ColorMask RGB
            #program
            #include "BillboardTree.glsl"
            #endprogram
        }
    }
}
