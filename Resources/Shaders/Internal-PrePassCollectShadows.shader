// Collects a directional light's shadows from the depth buffer of the deferred path.
Shader "Hidden/Internal-PrePassCollectShadows" {
    Properties {
        _ShadowMapTexture ("", Any) = "" {}
    }

    SubShader {
        ZTest Always
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "CollectShadows.glsl"
            varying vec2 uv;
            varying vec3 farPoint; // in the camera's own space

            vec4 vertex() {
                uv = _glesMultiTexCoord0.xy;
                farPoint = _glesNormal;
                return ClipPosition();
            }

            vec4 fragment() {
                float depth01 = SceneDepth01(uv);
                vec3 point = farPoint * depth01;
                lowp float shadow = CascadedShadow((_CameraToWorld * vec4(point, 1.0)).xyz, point.z);
                return EncodeCollectedShadow(shadow, depth01);
            }
            #endprogram
        }
    }
}
