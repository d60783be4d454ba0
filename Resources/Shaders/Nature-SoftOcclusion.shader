// A tree that a terrain can bend and turn into a billboard. It casts shadows but receives none, as its billboard can't.
Shader "Nature/Soft Occlusion" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Alpha Cutoff", Range(0.01, 1)) = 0.5
        _Scale ("Scale", Vector) = (1, 1, 1, 1)
        _SquashAmount ("Squash", Float) = 1
    }
    SubShader {
        Tags { "Queue" = "AlphaTest" "RenderType" = "TreeTransparentCutout" "IgnoreProjector" = "True" }
        Cull Off
        Pass {
            Tags { "LightMode" = "ForwardBase" }
            #program
            #include "Lighting.glsl"
            #include "Tree.glsl"
            varying vec2 uv;
            varying mediump vec3 light;

            vec4 vertex() {
                vec3 normal = WorldNormal();
                uv = MainTexCoord();
                light = HarmonicLight(normal) + FoliageLight(normal, _WorldSpaceLightPos0.xyz, _LightColor0.rgb);
                light *= _glesColor.rgb * _Color.rgb;
                return glstate_matrix_mvp * DeformedVertex();
            }
            vec4 fragment() {
                lowp vec4 texel = texture2D(_MainTex, uv);
                if (texel.a < _Cutoff) discard;
                return vec4(texel.rgb * light, 1.0);
            }
            #endprogram
        }
        Pass {
            Name "ShadowCaster"
            Tags { "LightMode" = "ShadowCaster" }
            Offset 1, 1
            Fog { Mode Off }
            #program
            #define DEFORMED_CUTOUT
            #include "Tree.glsl"
            #include "ShadowCaster.glsl"
            #endprogram
        }
    }
    Dependency "BillboardShader" = "Hidden/Nature/Soft Occlusion Imposter"
}
