#pragma once
#include "ScriptCore/Type.h"

namespace Script {

/// A decimal fraction as it is stored: 96 bits of magnitude over a power of ten. It has no arithmetic.
struct Decimal {
    static void Describe(Description<Decimal>& type) { type.Struct("System.Decimal"); }

    uint32_t low = 0, middle = 0, high = 0;
    uint32_t flags = 0; ///< the power of ten, up to 28, in bits 16 to 23; the sign in bit 31
    bool operator==(const Decimal&) const = default;
    int32_t GetHashCode() const { return int32_t(low ^ middle ^ high ^ flags); }
};

} // namespace Script
