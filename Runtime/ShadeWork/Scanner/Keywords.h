#pragma once
#include "Runtime/ShadeWork/Scanner/Token.h"
#include <cstdint>

namespace ShadeWork {
/// The scanner's start conditions, a bit each. They decide which words are keywords: "zero" is a blend factor, but a
/// stencil operation in kStencilBlock. A condition lasts until the token that leaves it, even past its statement.
enum StartCondition : uint16_t {
    kSameCondition = 0,
    kInitial = 1 << 0,
    // These know only their own keywords.
    kTextureBlock = 1 << 1,
    kFogBlock = 1 << 2,
    kColorMaterialMode = 1 << 3,
    kStencilBlock = 1 << 4,
    // These add theirs to the general ones.
    kTexGenMode = 1 << 5,
    kBindChannel = 1 << 6,
    kCompareFunction = 1 << 7,
    kColorMaskBits = 1 << 8,
};

struct Keyword {
    std::string_view word; // in lower case
    int conditions;        // start conditions in which it is recognised
    Token token;
    int value = 0;
    StartCondition next = kSameCondition;
};

/// Ignores case. Null when the word is no keyword in this condition.
const Keyword* FindKeyword(std::string_view word, StartCondition condition);
} // namespace ShadeWork
