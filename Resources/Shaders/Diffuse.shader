// A matte, opaque surface: the shader of the default material. Others fall back on it for their shadow passes.
Shader "Diffuse" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }
        LOD 200

        Pass {
            Name "Forward"
            Tags { "LightMode" = "ForwardBase" }

            #program
            #include "TintedAlbedo.glsl"
            #include "ForwardBase.glsl"
            #endprogram
        }

        Pass {
            Name "Forward"
            Tags { "LightMode" = "ForwardAdd" }
            Blend One One
            ZWrite Off
            ColorMask RGB
            Fog { Color (0, 0, 0, 0) }

            #program
            #include "TintedAlbedo.glsl"
            #include "ForwardAdd.glsl"
            #endprogram
        }

        Pass {
            Name "PrePass"
            Tags { "LightMode" = "PrePassBase" }
            Fog { Mode Off }

            #program
            #include "Common.glsl"
            varying mediump vec3 worldNormal;

            vec4 vertex() {
                worldNormal = WorldNormal();
                return ClipPosition();
            }

            vec4 fragment() { return vec4(normalize(worldNormal) * 0.5 + 0.5, 0.0); }
            #endprogram
        }

        Pass {
            Name "PrePass"
            Tags { "LightMode" = "PrePassFinal" }
            ZWrite Off

            #program
            #variants - | LIGHTMAP_ON
            #variants - | HDR_LIGHT_PREPASS_ON
            #include "Lighting.glsl"
            #include "Shadows.glsl"
            #include "TintedAlbedo.glsl"

            uniform mediump sampler2D _LightBuffer;
            varying vec2 uv;
            varying vec3 screenCoord;
            varying vec2 lightmapCoord;
            varying vec4 worldPositionAndDepth;
            varying mediump vec3 vertexLight;

            vec4 vertex() {
                vec4 clipPosition = ClipPosition();
                uv = MainTexCoord();
                screenCoord = ScreenCoord(clipPosition);
            #if LIGHTMAP_ON
                lightmapCoord = LightmapCoord();
                worldPositionAndDepth = vec4(WorldPosition(), -ViewPosition().z);
            #else
                vertexLight = HarmonicLight(WorldNormal());
            #endif
                return clipPosition;
            }

            vec4 fragment() {
                mediump vec3 light = texture2DProj(_LightBuffer, screenCoord).rgb;
            #if !HDR_LIGHT_PREPASS_ON
                light = -log2(max(light, 0.001));
            #endif
            #if LIGHTMAP_ON
                float fade = LightmapFade(FadeDistance(worldPositionAndDepth.xyz, worldPositionAndDepth.w));
                lowp vec4 indirect = texture2D(ulmar_LightmapInd, lightmapCoord);
                light += DecodeLightmap(mix(indirect, texture2D(ulmar_Lightmap, lightmapCoord), fade));
            #else
                light += vertexLight;
            #endif
                mediump vec4 albedo = Albedo(uv);
                return vec4(albedo.rgb * light, albedo.a);
            }
            #endprogram
        }

        Pass {
            Tags { "LightMode" = "Vertex" }
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { Combine texture * primary Double, texture * primary }
        }

        Pass {
            Tags { "LightMode" = "VertexLM" }
            BindChannels {
                Bind "Vertex", Vertex
                Bind "TexCoord1", TexCoord0
                Bind "TexCoord", TexCoord1
            }
            SetTexture [ulmar_Lightmap] {
                Matrix [ulmar_LightmapMatrix]
                ConstantColor [_Color]
                Combine texture * constant, constant
            }
            SetTexture [_MainTex] { Combine texture * previous Double, texture * previous }
        }

        Pass {
            Tags { "LightMode" = "VertexLMRGBM" }
            BindChannels {
                Bind "Vertex", Vertex
                Bind "TexCoord1", TexCoord0
                Bind "TexCoord", TexCoord1
                Bind "TexCoord", TexCoord2
            }
            SetTexture [ulmar_Lightmap] { Matrix [ulmar_LightmapMatrix] Combine texture * texture alpha Double }
            SetTexture [_MainTex] { ConstantColor [_Color] Combine previous * constant, constant }
            SetTexture [_MainTex] { Combine texture * previous Quad, texture * previous }
        }

        Pass {
            Name "ShadowCaster"
            Tags { "LightMode" = "ShadowCaster" }
            Cull Off
            Offset 2, 1
            Fog { Mode Off }

            #program
            #include "ShadowCaster.glsl"
            #endprogram
        }

        Pass {
            Name "ShadowCollector"
            Tags { "LightMode" = "ShadowCollector" }
            Fog { Mode Off }

            #program
            #include "ShadowCollector.glsl"
            #endprogram
        }
    }
}
