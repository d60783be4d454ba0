// Adds one light to the light buffer of the deferred path. The render loop sets culling, depth test and stencil.
Shader "Hidden/Internal-PrePassLighting" {
    Properties {
        _LightTexture0 ("", Any) = "" {}
        _LightTextureB0 ("", 2D) = "" {}
        _ShadowMapTexture ("", Any) = "" {}
    }

    SubShader {
        ZWrite Off
        Fog { Mode Off }

        Pass {
            // An 8-bit buffer holds exp2(-light), so that multiplying adds light.
            Blend DstColor Zero

            #program
            #include "PrePassLighting.glsl"

            vec4 fragment() { return exp2(-PrePassLight()); }
            #endprogram
        }

        Pass {
            // An HDR buffer holds the light itself.
            Blend One One

            #program
            #include "PrePassLighting.glsl"

            vec4 fragment() { return PrePassLight(); }
            #endprogram
        }
    }
}
