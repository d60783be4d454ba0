// Drawn in place of a shader that cannot run. It is never reloaded, so it has no program; and it declares no
// properties, which would displace the values of a material that is copied meanwhile.
Shader "Hidden/InternalErrorShader" {
    SubShader {
        Pass {
            Color (1, 0, 1, 1)
        }
    }
}
