// The glow around a light. It brightens what is behind it without ever overexposing it.
Shader "Hidden/Internal-Halo" {
    SubShader {
        Tags { "RenderType" = "Overlay" }
        Blend OneMinusDstColor One
        ColorMask RGB
        ZWrite Off
        Cull Off
        Fog { Color (0, 0, 0, 0) }

        Pass {
            #program
            #include "Textured.glsl"
            uniform lowp sampler2D _HaloFalloff;

            vec4 fragment() { return color * texture2D(_HaloFalloff, uv).a; }
            #endprogram
        }
    }
}
