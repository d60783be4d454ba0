// Paints a tree into the texture of its billboards, in the light that the terrain publishes.
Shader "Hidden/Nature/Soft Occlusion Imposter" {
    Properties {
        _Color ("Main Color", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _HalfOverCutoff ("0.5 / Alpha Cutoff", Float) = 1
    }
    SubShader {
        Pass {
            Cull Off
            Fog { Mode Off }
            #program
            #include "Tree.glsl"
            uniform vec4 glstate_lightmodel_ambient; // half the ambient light
            uniform vec4 _TerrainTreeLightDirections0, _TerrainTreeLightDirections1;
            uniform vec4 _TerrainTreeLightDirections2, _TerrainTreeLightDirections3;
            uniform vec4 _TerrainTreeLightColors0, _TerrainTreeLightColors1;
            uniform vec4 _TerrainTreeLightColors2, _TerrainTreeLightColors3;
            uniform mediump float _HalfOverCutoff;
            varying vec2 uv;
            varying mediump vec3 light;

            vec4 vertex() {
                vec3 normal = WorldNormal();
                uv = MainTexCoord();
                light = 2.0 * glstate_lightmodel_ambient.rgb;
                light += Shade(normal, _TerrainTreeLightDirections0.xyz, _TerrainTreeLightColors0.rgb);
                light += Shade(normal, _TerrainTreeLightDirections1.xyz, _TerrainTreeLightColors1.rgb);
                light += Shade(normal, _TerrainTreeLightDirections2.xyz, _TerrainTreeLightColors2.rgb);
                light += Shade(normal, _TerrainTreeLightDirections3.xyz, _TerrainTreeLightColors3.rgb);
                light *= _glesColor.rgb * _Color.rgb;
                return ClipPosition();
            }
            vec4 fragment() {
                lowp vec4 texel = texture2D(_MainTex, uv);
                if (texel.a * _HalfOverCutoff < 0.5) discard;
                return vec4(texel.rgb * light, 1.0);
            }
            #endprogram
        }
    }
}
