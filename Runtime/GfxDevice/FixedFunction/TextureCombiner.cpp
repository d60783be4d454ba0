#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"

static CombinerOperation DecodeThreeArguments(int operationByte, bool allowExtended) {
    switch (operationByte & kEncodedMultiplySubtract) {
    case kEncodedMultiplyAdd: return kCombinerMultiplyAdd;
    case kEncodedMultiplySubtract: return kCombinerMultiplySubtract;
    case kEncodedMultiplyAddSigned: return allowExtended ? kCombinerMultiplyAddSigned : kCombinerLerp;
    default: return kCombinerLerp;
    }
}

DecodedCombiner DecodeTextureCombiner(uint32_t word, bool allowExtended) {
    DecodedCombiner combiner = {};
    auto setArgument = [&](int index, uint8_t argument) {
        combiner.source[index] = CombinerSource(argument & 3);
        combiner.operand[index] = CombinerOperand(argument >> 2);
    };
    setArgument(0, uint8_t(word >> 16));
    setArgument(1, uint8_t(word));
    combiner.scale = int(word >> 24);

    auto operationByte = uint8_t(word >> 8);
    if (operationByte < kEncodedLerp) {
        combiner.operation = CombinerOperation(operationByte);
    } else {
        combiner.operation = DecodeThreeArguments(operationByte, allowExtended);
        setArgument(2, uint8_t((operationByte & ~kEncodedMultiplySubtract) | kCombinerSourceAlpha));
    }
    return combiner;
}
