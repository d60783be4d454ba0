#pragma once
#include "Runtime/Core/MetaFlags.h"
#include <cstdint>

/// A set of layers: bit n is layer n.
struct BitField {
    static constexpr const char* kTypeName = "BitField";
    uint32_t m_Bits = 0;

    bool operator==(const BitField&) const = default;
    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(m_Bits, "m_Bits", kHiddenField | kComparedBitwise);
    }
};
