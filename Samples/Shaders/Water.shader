// Lays a rippled mirror image over a level surface. The image comes from a camera that is the viewer's own reflection.
Shader "Sample/Water" {
    Properties {
        _MainTex ("Mirror Image", 2D) = "black" {}
        _Lens ("Scale of the Mirror Camera's Projection", Vector) = (1, 1, 0, 0)
    }

    SubShader {
        Tags { "Queue" = "Transparent-1" "RenderType" = "Transparent" }
        Blend SrcAlpha OneMinusSrcAlpha, One OneMinusSrcAlpha
        ZWrite Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Common.glsl"
            #include "Noise.glsl"
            uniform vec4 _Lens;
            varying vec3 viewPosition;
            varying vec3 fromEye;

            vec4 vertex() {
                viewPosition = ViewPosition();
                fromEye = WorldPosition() - _WorldSpaceCameraPos;
                return ClipPosition();
            }

            vec4 fragment() {
                vec2 place = (fromEye.xz + _WorldSpaceCameraPos.xz) * vec2(0.55, 1.5);
                vec2 ripple = vec2(Noise(place + _Time.y * 0.45), Noise(place * 2.1 - _Time.y * 0.6)) - 0.5;
                float steepness = -normalize(fromEye).y; // ripples flatten toward the horizon

                vec2 uv = 0.5 + 0.5 * _Lens.xy * vec2(viewPosition.x, -viewPosition.y) / -viewPosition.z;
                uv += vec2(0.035 * ripple.y, 0.09 * (ripple.x + ripple.y)) * steepness;
                float fresnel = exp(-4.2 * steepness * (1.0 + 0.5 * (ripple.x + ripple.y)));
                return vec4(texture2D(_MainTex, uv).rgb, mix(0.15, 0.85, fresnel));
            }
            #endprogram
        }
    }
}
