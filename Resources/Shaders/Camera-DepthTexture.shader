// Draws _CameraDepthTexture. It replaces the shaders of the scene by their RenderType.
Shader "Hidden/Camera-DepthTexture" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Alpha Cutoff", Range(0, 1)) = 0.5
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }

        Pass {
            Fog { Mode Off }

            #program
            #include "CameraDepth.glsl"
            #endprogram
        }
    }

    SubShader {
        Tags { "RenderType" = "TransparentCutout" }

        Pass {
            Fog { Mode Off }

            #program
            #define CUTOUT
            #include "CameraDepth.glsl"
            #endprogram
        }
    }

    // A terrain's plants are drawn by their own programs, which bend them and cut them out.
    SubShader {
        Tags { "RenderType" = "TreeTransparentCutout" }

        Pass {
            Cull Off
            ColorMask 0
            Fog { Mode Off }

            #program
            #define VERTEX_PATH
            #include "MeshTree.glsl"
            #endprogram
        }
    }

    SubShader {
        Tags { "RenderType" = "TreeBillboard" }

        Pass {
            Cull Off
            ColorMask 0
            Fog { Mode Off }

            #program
            #include "BillboardTree.glsl"
            #endprogram
        }
    }

    SubShader {
        Tags { "RenderType" = "Grass" }

        Pass {
            Cull Off
            ColorMask 0
            Fog { Mode Off }

            #program
            #define VERTEX_PATH
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
    }

    SubShader {
        Tags { "RenderType" = "GrassBillboard" }

        Pass {
            Cull Off
            ColorMask 0
            Fog { Mode Off }

            #program
            #define VERTEX_PATH
            #define BILLBOARD
            #define WAVING
            #include "Details.glsl"
            #endprogram
        }
    }
}
