#pragma once
#include <string_view>

namespace ShadeWork {
/// A character that starts no other token is a token of its own code.
enum class Token : int {
    End = 0,
    LeftBrace = '{',
    RightBrace = '}',
    LeftParen = '(',
    RightParen = ')',
    Comma = ',',
    Equals = '=',
    Star = '*',
    Plus = '+',
    Minus = '-',

    // clang-format off
    Shader = 258, Pass, UsePass, GrabPass, Matrix, MatrixHalf, ZTest, AlphaTest, Cull, Blend, BlendOp, ColorMask,
    SeparateSpecular, Combine, OneSource, Lerp, Dot3, Dot3RGBA, SetTexture, SubShader, TexGen, LightmapMode, Color,
    ConstantColor, Lighting, AlphaToMask, Material, Ambient, Diffuse, Specular, Emission, Shininess, Properties, Float,
    Range, Vector, ColorMaterial, ZWrite, Quad, Double, BindChannels, Bind, Tags, Fog, Offset, Name, Keywords, Program,
    Category, Fallback, Dependency, LOD, SubProgram, CustomEditor, GpuProgramID, ConstBuffer, BindCB, SetBuffer,
    VectorInt, ScalarInt, VectorBool, ScalarBool, VectorHalf, ScalarHalf, VectorShort, ScalarShort, Density, Mode, On,
    Off, Stencil, Ref, ReadMask, WriteMask, Comp, StencilPass, StencilFail, StencilZFail, CompFront, PassFront,
    FailFront, ZFailFront, CompBack, PassBack, FailBack, ZFailBack,

    // With a text
    Identifier, String, Bracket,
    // With a number
    Number,
    // With the value of an enumeration
    CullMode, BlendFactor, BlendOperation, CompareFunc, TexGenMode, ColorMaskBits, Channel, FogMode, CombinerSource,
    TextureDimension, ColorMaterialMode, StencilOp,
    // clang-format on
};

struct Lexeme {
    Token token = Token::End;
    int value = 0;
    float number = 0;
    std::string_view text = {}; // into the shader's text, without quotes or brackets
};
} // namespace ShadeWork
