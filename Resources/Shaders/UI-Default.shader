// Images on canvases: a texture times the vertex colour.
// Masks use the stencil properties. Transparent pixels are discarded, so that a mask has its image's shape.
Shader "UI/Default" {
    Properties {
        [PerRendererData] _MainTex ("Texture", 2D) = "white" {}
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _Stencil ("Stencil Reference", Float) = 0
        _StencilComp ("Stencil Comparison", Float) = 8
        _StencilOp ("Stencil Operation", Float) = 0
        _StencilReadMask ("Stencil Read Mask", Float) = 255
        _StencilWriteMask ("Stencil Write Mask", Float) = 255
        _ColorMask ("Color Mask", Float) = 15
    }
    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" "IgnoreProjector" = "True" }
        Stencil {
            Ref [_Stencil]
            Comp [_StencilComp]
            Pass [_StencilOp]
            ReadMask [_StencilReadMask]
            WriteMask [_StencilWriteMask]
        }
        ColorMask [_ColorMask]
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZTest [ulmar_GUIZTestMode]
        ZWrite Off
        Cull Off
        Fog { Mode Off }
        Pass {
            #program
            #define TILED
            #include "Textured.glsl"
            vec4 fragment() {
                mediump vec4 result = texture2D(_MainTex, uv) * color * _Color;
                if (result.a < 0.01) discard;
                return result;
            }
            #endprogram
        }
    }
}
