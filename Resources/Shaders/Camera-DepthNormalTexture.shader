// Draws _CameraDepthNormalsTexture. It replaces the shaders of the scene by their RenderType.
Shader "Hidden/Camera-DepthNormalTexture" {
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
            #define NORMALS
            #include "CameraDepth.glsl"
            #endprogram
        }
    }

    SubShader {
        Tags { "RenderType" = "TransparentCutout" }

        Pass {
            Fog { Mode Off }

            #program
            #define NORMALS
            #define CUTOUT
            #include "CameraDepth.glsl"
            #endprogram
        }
    }
}
