// Text on canvases: the vertex colour, covered by the alpha of the font's texture.
// Masks use the stencil properties. Transparent pixels are discarded, so that a mask has its text's shape.
Shader "UI/Default Font" {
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
            #include "Textured.glsl"
            vec4 fragment() {
                mediump vec4 result = color * _Color * vec4(1.0, 1.0, 1.0, texture2D(_MainTex, uv).a);
                if (result.a < 0.01) discard;
                return result;
            }
            #endprogram
        }
    }
}
