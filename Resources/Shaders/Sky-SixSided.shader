// A sky of six textures, which should clamp. The camera draws one face of its cube with each pass.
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

        Pass { SetTexture [_FrontTex] { ConstantColor [_Tint] Combine texture * constant } }
        Pass { SetTexture [_BackTex] { ConstantColor [_Tint] Combine texture * constant } }
        Pass { SetTexture [_RightTex] { ConstantColor [_Tint] Combine texture * constant } }
        Pass { SetTexture [_LeftTex] { ConstantColor [_Tint] Combine texture * constant } }
        Pass { SetTexture [_UpTex] { ConstantColor [_Tint] Combine texture * constant } }
        Pass { SetTexture [_DownTex] { ConstantColor [_Tint] Combine texture * constant } }
    }
}
