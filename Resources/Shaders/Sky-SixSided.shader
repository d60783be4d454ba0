// A sky of six textures, which should clamp. The camera draws one face of its cube with each pass. It is opaque
// whatever alpha the textures and the tint have, so that a canvas may show the picture.
Shader "Sky/Six Sided" {
    Properties {
        _Tint ("Tint", Color) = (1, 1, 1, 1)
        _FrontTex ("Front (+Z)", 2D) = "white" {}
        _BackTex ("Back (-Z)", 2D) = "white" {}
        _RightTex ("Right (+X)", 2D) = "white" {}
        _LeftTex ("Left (-X)", 2D) = "white" {}
        _UpTex ("Up (+Y)", 2D) = "white" {}
        _DownTex ("Down (-Y)", 2D) = "white" {}
    }

    SubShader {
        Tags { "Queue" = "Background" "RenderType" = "Background" }
        ZWrite Off
        Cull Off
        Fog { Mode Off }

        Pass { Color [_Tint] SetTexture [_FrontTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary, constant } }
        Pass { Color [_Tint] SetTexture [_BackTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary, constant } }
        Pass { Color [_Tint] SetTexture [_RightTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary, constant } }
        Pass { Color [_Tint] SetTexture [_LeftTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary, constant } }
        Pass { Color [_Tint] SetTexture [_UpTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary, constant } }
        Pass { Color [_Tint] SetTexture [_DownTex] { ConstantColor (1, 1, 1, 1) Combine texture * primary, constant } }
    }
}
