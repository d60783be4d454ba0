#include "Runtime/Meshes/Compression/PackedBitVector.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Meshes/Compression/BitStream.h"
#include <bit>

static constexpr int kMaxBitSize = 32;

void PackedBitVector::Allocate(size_t count, int bitSize) {
    itemCount = uint32_t(count);
    data.assign((count * size_t(bitSize) + 7) / 8, 0);
}

bool PackedBitVector::Holds(int bitSize) const {
    return bitSize <= kMaxBitSize && uint64_t(itemCount) * uint64_t(bitSize) <= uint64_t(data.size()) * 8;
}

/// Maps 0 to 1 onto all values of that many bits, truncating. From 25 bits on, rounding could exceed the largest.
static uint32_t Quantize(float fraction, int bits) {
    return std::min(FloatToInt<uint32_t>(fraction * float(LargestValueOf(bits))), LargestValueOf(bits));
}

// ---- Floats

void PackedFloatVector::PackFloats(std::span<const float> values, int bits, bool adjustBitSize) {
    float smallest = std::numeric_limits<float>::infinity(), largest = -smallest;
    for (float value : values) {
        smallest = std::min(smallest, value);
        largest = std::max(largest, value);
    }
    start = smallest;
    range = largest - smallest;
    if (adjustBitSize && range > 0) bits = std::max(FloatToInt(float(bits) + std::ceil(std::log2(range))), 1);
    bitSize = uint8_t(std::min(bits, kMaxBitSize));

    Allocate(values.size(), bitSize);
    BitWriter writer(data);
    const float scale = 1 / range;
    for (float value : values) writer.Write(Quantize((value - start) * scale, bitSize), bitSize);
}

void PackedFloatVector::UnpackFloats(std::span<float> out, size_t firstItem) const {
    const int bits = std::min<int>(bitSize, kMaxBitSize);
    if (!bits) return std::fill(out.begin(), out.end(), start);
    BitReader reader(data, firstItem * size_t(bits));
    const float stepsPerUnit = 1 / range * float(LargestValueOf(bits));
    for (float& value : out) value = float(reader.Read(bits)) / stepsPerUnit + start;
}

// ---- Integers

template <class Int> static uint8_t FindBitSize(std::span<const Int> values) {
    Int allBits = 0;
    for (Int value : values) allBits |= value;
    return uint8_t(std::bit_width(allBits));
}

template <class Int> static void WriteInts(std::span<const Int> values, PackedIntVector& packed) {
    BitWriter writer(packed.data);
    for (Int value : values) writer.Write(value, packed.bitSize);
}

template <class Int> static void ReadInts(const PackedIntVector& packed, std::span<Int> out) {
    BitReader reader(packed.data);
    const int bits = std::min<int>(packed.bitSize, kMaxBitSize);
    for (Int& value : out) value = Int(reader.Read(bits));
}

void PackedIntVector::PackInts(std::span<const uint32_t> values) {
    bitSize = FindBitSize(values);
    Allocate(values.size(), bitSize);
    WriteInts(values, *this);
}
void PackedIntVector::PackInts(std::span<const uint16_t> values) {
    bitSize = FindBitSize(values);
    Allocate(values.size(), bitSize);
    WriteInts(values, *this);
}
void PackedIntVector::UnpackInts(std::span<uint32_t> out) const { ReadInts(*this, out); }
void PackedIntVector::UnpackInts(std::span<uint16_t> out) const { ReadInts(*this, out); }

// ---- Quaternions: 2 bits for which component is left out, 1 for its sign, then the other three in their order.

static constexpr int kQuatIndexBits = 2;
static int GetComponentBits(int component, int largest) { return component == (largest + 1) % 4 ? 9 : 10; }

void PackedQuatVector::PackQuats(std::span<const Quaternionf> values) {
    Allocate(values.size(), kBitSize);
    BitWriter writer(data);
    for (const Quaternionf& value : values) {
        const float components[4] = {value.x, value.y, value.z, value.w};
        int largest = 0;
        for (int i = 1; i < 4; ++i)
            if (std::abs(components[i]) > std::abs(components[largest])) largest = i;
        writer.Write(uint32_t(largest), kQuatIndexBits);
        writer.Write(components[largest] < 0, 1);
        for (int i = 0; i < 4; ++i) {
            if (i == largest) continue;
            const int bits = GetComponentBits(i, largest);
            writer.Write(Quantize((components[i] + 1) * 0.5f, bits), bits);
        }
    }
}

void PackedQuatVector::UnpackQuats(std::span<Quaternionf> out) const {
    BitReader reader(data);
    for (Quaternionf& value : out) {
        const int largest = int(reader.Read(kQuatIndexBits));
        const bool isNegative = reader.Read(1);
        float components[4], sumOfSquares = 0;
        for (int i = 0; i < 4; ++i) {
            if (i == largest) continue;
            const int bits = GetComponentBits(i, largest);
            components[i] = float(reader.Read(bits) / (LargestValueOf(bits) * 0.5) - 1);
            sumOfSquares += components[i] * components[i];
        }
        const float magnitude = std::sqrt(std::max(1 - sumOfSquares, 0.f));
        components[largest] = isNegative ? -magnitude : magnitude;
        value = {components[0], components[1], components[2], components[3]};
    }
}
