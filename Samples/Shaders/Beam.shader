// Light in haze, for a cone that opens along y. It fades with distance and toward the cone's outline.
Shader "Sample/Beam" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
        _Length ("Length", Float) = 10
    }

    SubShader {
        Tags { "Queue" = "Transparent" "RenderType" = "Transparent" }
        Blend One One
        ColorMask RGB
        ZWrite Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Common.glsl"
            uniform float _Length;
            varying vec2 uv;
            varying vec3 outward;
            varying vec3 fromEye;
            varying float remaining;

            vec4 vertex() {
                uv = _glesMultiTexCoord0.xy;
                outward = (_Object2World * vec4(_glesVertex.x, 0.0, _glesVertex.z, 0.0)).xyz;
                fromEye = WorldPosition() - _WorldSpaceCameraPos;
                remaining = 1.0 - _glesVertex.y / _Length;
                return ClipPosition();
            }

            vec4 fragment() {
                float thickness = dot(normalize(outward), normalize(fromEye)) * remaining;
                return texture2D(_MainTex, uv) * (thickness * thickness);
            }
            #endprogram
        }
    }
}
