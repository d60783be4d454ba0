#pragma once
#include "Runtime/Kinetra/Blobs/BlobArray.h"
#include "Runtime/Kinetra/Math/Float4.h"

// Everything that is animated or controlled is a value. A ValueArrayConstant is the layout: it gives each ID a kind and
// a slot. A ValueArray holds the values in one flat array for each kind, and a ValueArrayMask one flag for each value.
// IDs are looked up when maps are built; the operations of a frame walk the flat arrays.
namespace kinetra {

enum class ValueType : uint32_t {
    Float = 1,
    Int = 3,
    Bool = 4,
    Position = 6,
    Quaternion = 7,
    Scale = 8,
    Trigger = 9, // stored in a bool slot
    None = 10    // has no slot, and neither have unknown codes
};

constexpr bool IsStoredAsBool(ValueType type) { return type == ValueType::Bool || type == ValueType::Trigger; }

struct ValueConstant {
    static constexpr const char* kTypeName = "ValueConstant";
    uint32_t m_ID = 0;     // CRC-32 of the name or binding path
    uint32_t m_TypeID = 0; // stored, but not used
    ValueType m_Type = ValueType::None;
    uint32_t m_Index = 0; // the slot in the array of its kind

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_ID, "m_ID");
        t.Transfer(m_TypeID, "m_TypeID");
        t.Transfer(m_Type, "m_Type");
        t.Transfer(m_Index, "m_Index");
    }
};

struct ValueArrayConstant {
    static constexpr const char* kTypeName = "ValueArrayConstant";
    BlobArray<ValueConstant> m_ValueArray;

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_ValueArray, "m_ValueArray"); }
};

/// The arrays that values and masks have in common, one for each kind.
template <class Int, class Float, class Vector> struct ArraysByKind {
    uint32_t m_BoolCount = 0;
    OffsetPtr<bool> m_BoolValues;
    uint32_t m_IntCount = 0;
    OffsetPtr<Int> m_IntValues;
    uint32_t m_FloatCount = 0;
    OffsetPtr<Float> m_FloatValues;
    uint32_t m_PositionCount = 0;
    OffsetPtr<Vector> m_PositionValues;
    uint32_t m_QuaternionCount = 0;
    OffsetPtr<Vector> m_QuaternionValues;
    uint32_t m_ScaleCount = 0;
    OffsetPtr<Vector> m_ScaleValues;

    std::span<bool> Bools() const { return Elements(m_BoolValues, m_BoolCount); }
    std::span<Int> Ints() const { return Elements(m_IntValues, m_IntCount); }
    std::span<Float> Floats() const { return Elements(m_FloatValues, m_FloatCount); }
    std::span<Vector> Positions() const { return Elements(m_PositionValues, m_PositionCount); }
    std::span<Vector> Quaternions() const { return Elements(m_QuaternionValues, m_QuaternionCount); }
    std::span<Vector> Scales() const { return Elements(m_ScaleValues, m_ScaleCount); }
};

struct ValueArray : ArraysByKind<int32_t, float, float4> {
    static constexpr const char* kTypeName = "ValueArray";

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(CountedArray(m_BoolCount, m_BoolValues), "m_BoolValues");
        t.Transfer(CountedArray(m_IntCount, m_IntValues), "m_IntValues");
        t.Transfer(CountedArray(m_FloatCount, m_FloatValues), "m_FloatValues");
        t.Transfer(CountedArray(m_PositionCount, m_PositionValues), "m_PositionValues");
        t.Transfer(CountedArray(m_QuaternionCount, m_QuaternionValues), "m_QuaternionValues");
        t.Transfer(CountedArray(m_ScaleCount, m_ScaleValues), "m_ScaleValues");
    }
};

/// Bools are never animated, and have no flags.
struct ValueArrayMask : ArraysByKind<bool, bool, bool> {};

/// Calls visit with the arguments' arrays of one kind, for each kind that masks have flags for.
template <class Visit, class... Arrays> void ForEachMaskedKind(Visit visit, const Arrays&... arrays) {
    visit(arrays.Ints()...);
    visit(arrays.Floats()...);
    visit(arrays.Positions()...);
    visit(arrays.Quaternions()...);
    visit(arrays.Scales()...);
}

// ---- layouts

/// Lays out `count` values of one kind, in slots 0, 1, ...
ValueArrayConstant* CreateValueArrayConstant(ValueType type, uint32_t count, Allocator& allocator);
/// Copies the first `count` entries of the source, or all if it has fewer.
ValueArrayConstant* CreateValueArrayConstantCopy(const ValueArrayConstant& source, uint32_t count,
                                                 Allocator& allocator);
void DestroyValueArrayConstant(ValueArrayConstant* constant, Allocator& allocator);

/// Find the first entry with the ID. They return -1 or null if there is none, also for a null constant.
int32_t FindValueIndex(const ValueArrayConstant* constant, uint32_t id);
const ValueConstant* FindValue(const ValueArrayConstant* constant, uint32_t id);

/// How many slots a kind takes. Bools and triggers count together.
uint32_t CountSlots(const ValueArrayConstant& constant, ValueType type);

// ---- values

/// Creates zeros, identity rotations and unit scales.
ValueArray* CreateValueArray(const ValueArrayConstant& constant, Allocator& allocator);
void DestroyValueArray(ValueArray* values, Allocator& allocator);

/// Copies as many values of each kind as both arrays hold.
void ValueArrayCopy(const ValueArray& source, ValueArray& destination);
/// Copies the values whose flag is set. Values without a flag, such as bools, are skipped.
void ValueArrayCopyMasked(const ValueArray& source, ValueArray& destination, const ValueArrayMask& mask);

/// Copies between two layouts, where both entries have the same type. The map gives the source entry for each
/// destination entry, or -1.
void ValueArrayCopyBySourceMap(const ValueArrayConstant& sourceConstant, const ValueArray& source,
                               const ValueArrayConstant& destinationConstant, ValueArray& destination,
                               const int32_t* map);
/// Like ValueArrayCopyBySourceMap, but the map gives the destination entry for each source entry.
void ValueArrayCopyByDestinationMap(const ValueArrayConstant& sourceConstant, const ValueArray& source,
                                    const ValueArrayConstant& destinationConstant, ValueArray& destination,
                                    const int32_t* map);

// ---- masks

ValueArrayMask* CreateValueArrayMask(const ValueArrayConstant& constant, Allocator& allocator); // all clear
void DestroyValueArrayMask(ValueArrayMask* mask, Allocator& allocator);

void ValueArrayMaskFill(ValueArrayMask& mask, bool flag);
void ValueArrayMaskCopy(ValueArrayMask& destination, const ValueArrayMask& source);
// The source must have at least as many flags of each kind as the destination.
void ValueArrayMaskOr(ValueArrayMask& destination, const ValueArrayMask& source);
void ValueArrayMaskAnd(ValueArrayMask& destination, const ValueArrayMask& source);
void ValueArrayMaskInvert(ValueArrayMask& mask);

} // namespace kinetra
