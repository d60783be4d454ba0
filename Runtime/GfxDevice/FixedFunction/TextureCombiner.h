#pragma once
#include <cstdint>

// A texture combiner is the formula by which a fixed-function stage mixes its texture with the result of the stage
// before it. It is encoded in one word:
//     bits 0-7    the second argument
//     bits 8-15   the operation; with bit 15 set, the third argument (8-12) and the operation on all three (13-14)
//     bits 16-23  the first argument
//     bits 24-31  the scale: 1, 2 or 4
// An argument is a CombinerSource in its two low bits, and a CombinerOperand above them.

enum CombinerSource : int {
    kCombinerSourcePrevious,
    kCombinerSourceTexture,
    kCombinerSourceConstant,
    kCombinerSourcePrimary, // the interpolated vertex colour
};

/// Which part of a source is read. Values beyond these read all four components, whichever are written.
enum CombinerOperand : int {
    kCombinerOperandColor,
    kCombinerOperandAlpha,
    kCombinerOperandOneMinusColor,
    kCombinerOperandOneMinusAlpha,
};
// The same operands as flags of an encoded argument.
constexpr int kCombinerSourceAlpha = kCombinerOperandAlpha << 2;
constexpr int kCombinerSourceOneMinus = kCombinerOperandOneMinusColor << 2;

enum CombinerOperation : int {
    kCombinerReplace,           // a0
    kCombinerModulate,          // a0 * a1
    kCombinerAdd,               // a0 + a1
    kCombinerAddSigned,         // a0 + a1 - 0.5
    kCombinerSubtract,          // a0 - a1
    kCombinerLerp,              // mix(a1, a0, a2.alpha)
    kCombinerDot3,              // 4 * dot(a0.rgb - 0.5, a1.rgb - 0.5), with the alpha of a0
    kCombinerDot3RGBA,          // 4 * dot(a0.rgb - 0.5, a1.rgb - 0.5), in all four components
    kCombinerMultiplyAdd,       // a0 * a2 + a1
    kCombinerMultiplySubtract,  // a0 * a2 - a1
    kCombinerMultiplyAddSigned, // a0 * a2 + a1 - 0.5; no device generates it
};

/// The operation byte of a combiner with three arguments is one of these plus the third argument.
enum ThreeArgumentCombiner : int {
    kEncodedLerp = 0x80,
    kEncodedMultiplyAdd = 0xA0,
    kEncodedMultiplyAddSigned = 0xC0,
    kEncodedMultiplySubtract = 0xE0,
};

constexpr uint32_t EncodeTextureCombiner(int first, int operationByte, int second, int scale) {
    return uint32_t(scale << 24 | first << 16 | operationByte << 8 | second);
}

struct DecodedCombiner {
    CombinerOperation operation; // unknown values are kept
    CombinerSource source[3];
    CombinerOperand operand[3]; // the third argument always reads alpha, and is 0 if the operation takes two
    int scale;
};

/// Without allowExtended, kCombinerMultiplyAddSigned becomes kCombinerLerp.
DecodedCombiner DecodeTextureCombiner(uint32_t word, bool allowExtended = true);
