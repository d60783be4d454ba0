// Makes _CameraDepthNormalsTexture from the buffers of the deferred path.
Shader "Hidden/Internal-CombineDepthNormals" {
    SubShader {
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "FullScreen.glsl"
            uniform lowp sampler2D _CameraNormalsTexture;

            vec4 fragment() {
                float depth01 = SceneDepth01(uv);
                if (depth01 > 0.9999) return vec4(0.5, 0.5, 1.0, 1.0); // nothing was drawn here

                vec3 worldNormal = texture2D(_CameraNormalsTexture, uv).xyz * 2.0 - 1.0;
                vec3 cameraNormal = normalize((_WorldToCamera * vec4(worldNormal, 0.0)).xyz);
                return EncodeDepthNormal(depth01, cameraNormal * vec3(1.0, 1.0, -1.0));
            }
            #endprogram
        }
    }
}
