// A mirror of what a cube map shows.
Shader "Sample/Chrome" {
    Properties {
        _Cube ("Surroundings", Cube) = "" {}
    }

    SubShader {
        Tags { "RenderType" = "Opaque" }

        Pass {
            #program
            #include "Common.glsl"
            uniform lowp samplerCube _Cube;
            varying vec3 normal;
            varying vec3 fromEye;

            vec4 vertex() {
                normal = WorldNormal();
                fromEye = WorldPosition() - _WorldSpaceCameraPos;
                return ClipPosition();
            }

            vec4 fragment() { return textureCube(_Cube, reflect(fromEye, normalize(normal))); }
            #endprogram
        }
    }

    Fallback "Diffuse"
}
