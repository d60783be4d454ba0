// A gradient with drifting clouds, a sun or a moon, and stars.
Shader "Sample/Sky" {
    Properties {
        _Zenith ("Zenith", Color) = (0, 0, 1, 1)
        _Horizon ("Horizon", Color) = (1, 1, 1, 1)
        _Clouds ("Clouds", Color) = (1, 1, 1, 1)
        _Sunlight ("Sunlight", Color) = (1, 1, 1, 1)
        _ToSun ("Direction to the Sun", Vector) = (0, 1, 0, 0)
        _Stars ("Brightness of Stars", Float) = 0
    }

    SubShader {
        Tags { "Queue" = "Background" "RenderType" = "Background" }
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass {
            #program
            #include "Common.glsl"
            #include "Noise.glsl"
            uniform vec4 _Zenith, _Horizon, _Clouds, _Sunlight, _ToSun;
            uniform float _Stars;
            varying vec3 direction;

            float Starlight(vec3 ray) {
                vec2 place = vec2(atan(ray.x, ray.z), ray.y) * 70.0;
                vec2 cell = floor(place);
                vec2 star = cell + 0.2 + 0.6 * vec2(Hash(cell + 17.0), Hash(cell + 43.0));
                return smoothstep(0.85, 1.0, Hash(cell)) * (1.0 - smoothstep(0.02, 0.12, distance(place, star)));
            }

            float CloudCover(vec3 ray) {
                vec2 place = ray.xz / (abs(ray.y) + 0.12) * 1.3 + vec2(_Time.x * 0.4, 3.0);
                float density = 0.6 * Noise(place) + 0.28 * Noise(place * 2.3) + 0.12 * Noise(place * 6.1);
                return smoothstep(0.55, 0.72, density) * smoothstep(0.01, 0.12, ray.y);
            }

            vec4 vertex() {
                direction = _glesVertex.xyz;
                return ClipPosition();
            }

            vec4 fragment() {
                vec3 ray = normalize(direction);
                float height = 1.0 - exp(-6.5 * max(ray.y, 0.0));
                vec3 color = mix(_Horizon.rgb, _Zenith.rgb, height) + _Stars * height * Starlight(ray);
                color = mix(color, _Clouds.rgb, 0.85 * CloudCover(ray));

                float fromSun = distance(ray, _ToSun.xyz);
                color += _Sunlight.rgb * (0.55 * exp(-16.0 * fromSun));
                return vec4(mix(vec3(1.0, 0.98, 0.9), color, smoothstep(0.019, 0.021, fromSun)), 1.0);
            }
            #endprogram
        }
    }
}
