// Clears a part of the target with a quad on the far plane. A pass's index is its ClearFlags.
Shader "Hidden/InternalClear" {
    SubShader {
        ZTest Always
        Cull Off
        Fog { Mode Off }
        BindChannels {
            Bind "Vertex", Vertex
            Bind "Color", Color
        }

        Pass { ColorMask 0    ZWrite Off }
        Pass { ColorMask RGBA ZWrite Off }
        Pass { ColorMask 0    ZWrite On  }
        Pass { ColorMask RGBA ZWrite On  }
        Pass { ColorMask 0    ZWrite Off Stencil { Ref 0 Pass Replace } }
        Pass { ColorMask RGBA ZWrite Off Stencil { Ref 0 Pass Replace } }
        Pass { ColorMask 0    ZWrite On  Stencil { Ref 0 Pass Replace } }
        Pass { ColorMask RGBA ZWrite On  Stencil { Ref 0 Pass Replace } }
    }
}
