#include "Runtime/Kinetra/Values/ValueArray.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include "Runtime/Kinetra/Math/Quaternions.h"
#include <algorithm>
#include <cassert>

namespace kinetra {

// ---- layouts

ValueArrayConstant* CreateValueArrayConstant(ValueType type, uint32_t count, Allocator& allocator) {
    auto* constant = New<ValueArrayConstant>(allocator);
    if (!constant) return nullptr;
    PartMaker make(allocator);
    make.Fill(constant->m_ValueArray, count);
    for (uint32_t i = 0; i < constant->m_ValueArray.size(); ++i)
        constant->m_ValueArray[i] = {.m_Type = type, .m_Index = i};
    return make.Finish(constant, DestroyValueArrayConstant);
}

ValueArrayConstant* CreateValueArrayConstantCopy(const ValueArrayConstant& source, uint32_t count,
                                                 Allocator& allocator) {
    count = std::min(count, source.m_ValueArray.size());
    ValueArrayConstant* constant = CreateValueArrayConstant(ValueType::None, count, allocator);
    if (constant) std::copy_n(source.m_ValueArray.begin(), count, constant->m_ValueArray.begin());
    return constant;
}

void DestroyValueArrayConstant(ValueArrayConstant* constant, Allocator& allocator) {
    if (!constant) return;
    DeallocateBlob(constant->m_ValueArray.data(), allocator);
    DeallocateBlob(constant, allocator);
}

const ValueConstant* FindValue(const ValueArrayConstant* constant, uint32_t id) {
    if (!constant) return nullptr;
    for (const ValueConstant& value : constant->m_ValueArray)
        if (value.m_ID == id) return &value;
    return nullptr;
}

int32_t FindValueIndex(const ValueArrayConstant* constant, uint32_t id) {
    const ValueConstant* value = FindValue(constant, id);
    return value ? int32_t(value - constant->m_ValueArray.data()) : -1;
}

uint32_t CountSlots(const ValueArrayConstant& constant, ValueType type) {
    return uint32_t(std::ranges::count_if(constant.m_ValueArray, [type](const ValueConstant& value) {
        return IsStoredAsBool(type) ? IsStoredAsBool(value.m_Type) : value.m_Type == type;
    }));
}

// ---- what values and masks share

template <class Arrays> static void DestroyArrays(Arrays* arrays, Allocator& allocator) {
    if (!arrays) return;
    DeallocateBlob(arrays->m_BoolValues.Get(), allocator);
    ForEachMaskedKind([&](auto array) { DeallocateBlob(array.data(), allocator); }, *arrays);
    DeallocateBlob(arrays, allocator);
}

template <class Arrays> static Arrays* CreateArrays(const ValueArrayConstant& constant, Allocator& allocator) {
    auto* arrays = New<Arrays>(allocator);
    if (!arrays) return nullptr;
    PartMaker make(allocator);
    const auto fill = [&]<class T>(uint32_t& count, OffsetPtr<T>& first, ValueType type) {
        first = make.Counted<T>(count, CountSlots(constant, type));
    };
    if (std::is_same_v<Arrays, ValueArray>) fill(arrays->m_BoolCount, arrays->m_BoolValues, ValueType::Bool);
    fill(arrays->m_IntCount, arrays->m_IntValues, ValueType::Int);
    fill(arrays->m_FloatCount, arrays->m_FloatValues, ValueType::Float);
    fill(arrays->m_PositionCount, arrays->m_PositionValues, ValueType::Position);
    fill(arrays->m_QuaternionCount, arrays->m_QuaternionValues, ValueType::Quaternion);
    fill(arrays->m_ScaleCount, arrays->m_ScaleValues, ValueType::Scale);
    return make.Finish(arrays, DestroyArrays<Arrays>);
}

static constexpr auto CopyWhatBothHold = [](auto source, auto destination) {
    std::copy_n(source.begin(), std::min(source.size(), destination.size()), destination.begin());
};

// ---- values

ValueArray* CreateValueArray(const ValueArrayConstant& constant, Allocator& allocator) {
    auto* values = CreateArrays<ValueArray>(constant, allocator);
    if (!values) return nullptr;
    std::ranges::fill(values->Quaternions(), quatIdentity());
    std::ranges::fill(values->Scales(), float4All(1));
    return values;
}

void DestroyValueArray(ValueArray* values, Allocator& allocator) { DestroyArrays(values, allocator); }

void ValueArrayCopy(const ValueArray& source, ValueArray& destination) {
    CopyWhatBothHold(source.Bools(), destination.Bools());
    ForEachMaskedKind(CopyWhatBothHold, source, destination);
}

void ValueArrayCopyMasked(const ValueArray& source, ValueArray& destination, const ValueArrayMask& mask) {
    const auto copy = [](auto from, auto to, std::span<bool> flags) {
        const size_t count = std::min({from.size(), to.size(), flags.size()});
        for (size_t i = 0; i < count; ++i)
            if (flags[i]) to[i] = from[i];
    };
    ForEachMaskedKind(copy, source, destination, mask);
}

static void CopyValue(const ValueConstant& from, const ValueArray& source, const ValueConstant& to,
                      ValueArray& destination) {
    if (from.m_Type != to.m_Type) return;
    const uint32_t i = from.m_Index, j = to.m_Index;
    switch (from.m_Type) {
    case ValueType::Bool:
    case ValueType::Trigger: destination.m_BoolValues[j] = source.m_BoolValues[i]; break;
    case ValueType::Int: destination.m_IntValues[j] = source.m_IntValues[i]; break;
    case ValueType::Float: destination.m_FloatValues[j] = source.m_FloatValues[i]; break;
    case ValueType::Position: destination.m_PositionValues[j] = source.m_PositionValues[i]; break;
    case ValueType::Quaternion: destination.m_QuaternionValues[j] = source.m_QuaternionValues[i]; break;
    case ValueType::Scale: destination.m_ScaleValues[j] = source.m_ScaleValues[i]; break;
    default: break;
    }
}

void ValueArrayCopyBySourceMap(const ValueArrayConstant& sourceConstant, const ValueArray& source,
                               const ValueArrayConstant& destinationConstant, ValueArray& destination,
                               const int32_t* map) {
    const auto &from = sourceConstant.m_ValueArray, &to = destinationConstant.m_ValueArray;
    for (uint32_t i = 0; i < to.size(); ++i)
        if (uint32_t(map[i]) < from.size()) CopyValue(from[map[i]], source, to[i], destination);
}

void ValueArrayCopyByDestinationMap(const ValueArrayConstant& sourceConstant, const ValueArray& source,
                                    const ValueArrayConstant& destinationConstant, ValueArray& destination,
                                    const int32_t* map) {
    const auto &from = sourceConstant.m_ValueArray, &to = destinationConstant.m_ValueArray;
    for (uint32_t i = 0; i < from.size(); ++i)
        if (uint32_t(map[i]) < to.size()) CopyValue(from[i], source, to[map[i]], destination);
}

// ---- masks

ValueArrayMask* CreateValueArrayMask(const ValueArrayConstant& constant, Allocator& allocator) {
    return CreateArrays<ValueArrayMask>(constant, allocator);
}

void DestroyValueArrayMask(ValueArrayMask* mask, Allocator& allocator) { DestroyArrays(mask, allocator); }

// A flag is a byte of 0 or 1, so bitwise operations combine eight at a time.
template <class Combine> static void CombineFlags(ValueArrayMask& mask, const ValueArrayMask& other, Combine combine) {
    const auto combineKind = [&](std::span<bool> flags, std::span<bool> others) {
        assert(others.size() >= flags.size());
        size_t i = 0;
        for (uint64_t a, b; i + sizeof a <= flags.size(); i += sizeof a) {
            memcpy(&a, &flags[i], sizeof a);
            memcpy(&b, &others[i], sizeof b);
            a = combine(a, b);
            memcpy(&flags[i], &a, sizeof a);
        }
        for (; i < flags.size(); ++i) flags[i] = combine(flags[i], others[i]) & 1;
    };
    ForEachMaskedKind(combineKind, mask, other);
}

void ValueArrayMaskFill(ValueArrayMask& mask, bool flag) {
    ForEachMaskedKind([flag](std::span<bool> flags) { std::ranges::fill(flags, flag); }, mask);
}

void ValueArrayMaskCopy(ValueArrayMask& destination, const ValueArrayMask& source) {
    ForEachMaskedKind(CopyWhatBothHold, source, destination);
}

void ValueArrayMaskOr(ValueArrayMask& destination, const ValueArrayMask& source) {
    CombineFlags(destination, source, [](uint64_t a, uint64_t b) { return a | b; });
}

void ValueArrayMaskAnd(ValueArrayMask& destination, const ValueArrayMask& source) {
    CombineFlags(destination, source, [](uint64_t a, uint64_t b) { return a & b; });
}

void ValueArrayMaskInvert(ValueArrayMask& mask) {
    constexpr uint64_t kEightSetFlags = 0x0101010101010101;
    CombineFlags(mask, mask, [](uint64_t a, uint64_t) { return a ^ kEightSetFlags; });
}

} // namespace kinetra
