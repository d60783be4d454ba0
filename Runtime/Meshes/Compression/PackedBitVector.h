#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Quaternion.h"

// Arrays whose items take only the bits that they need. Files call all three forms "PackedBitVector".
//
// Unpacking fills the whole span; items beyond the end of the data are read as 0 bits. Check IsComplete before taking
// memory for a count from a file.

struct PackedBitVector {
    static constexpr const char* kTypeName = "PackedBitVector";
    uint32_t itemCount = 0;
    Vector<uint8_t, MemLabel::Geometry> data;

protected:
    void Allocate(size_t count, int bitSize);
    bool Holds(int bitSize) const;
};

/// Floats, quantised evenly between the smallest and the largest of them.
struct PackedFloatVector : PackedBitVector {
    float range = 0, start = 0;
    uint8_t bitSize = 0;

    /// With adjustBitSize the bits are those for a range of 1: each doubling of the range takes one more.
    void PackFloats(std::span<const float> values, int bits, bool adjustBitSize = false);
    void UnpackFloats(std::span<float> out, size_t firstItem = 0) const;
    bool IsComplete() const { return Holds(bitSize); }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(itemCount, "m_NumItems");
        transfer.Transfer(range, "m_Range");
        transfer.Transfer(start, "m_Start");
        transfer.Transfer(data, "m_Data");
        transfer.Transfer(bitSize, "m_BitSize");
        transfer.Align();
    }
};

/// Unsigned integers, each with as many bits as the largest needs.
struct PackedIntVector : PackedBitVector {
    uint8_t bitSize = 0;

    void PackInts(std::span<const uint32_t> values);
    void PackInts(std::span<const uint16_t> values);
    void UnpackInts(std::span<uint32_t> out) const;
    void UnpackInts(std::span<uint16_t> out) const;
    bool IsComplete() const { return Holds(bitSize); }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(itemCount, "m_NumItems");
        transfer.Transfer(data, "m_Data");
        transfer.Transfer(bitSize, "m_BitSize");
        transfer.Align();
    }
};

/// Unit quaternions in 32 bits each, by the "smallest three" method: the largest component follows from the others.
struct PackedQuatVector : PackedBitVector {
    static constexpr int kBitSize = 32;

    void PackQuats(std::span<const Quaternionf> values);
    void UnpackQuats(std::span<Quaternionf> out) const;
    bool IsComplete() const { return Holds(kBitSize); }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(itemCount, "m_NumItems");
        transfer.Transfer(data, "m_Data");
    }
};
