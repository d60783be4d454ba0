#pragma once
#include "Runtime/Transfer/Transfer.h"
#include <string_view>

// Meta flags of script fields.
constexpr uint32_t kScriptField = 0x800, kScriptBool = 0x100;

/// How a value of the engine is stored: a script field that stands for one takes the same form. Without a value,
/// reading passes over what is stored and writing gives the default.
struct EngineValue {
    enum Traits { kPlain = 1, kHoldsReferences = 2 }; // plain: it lies in memory as it does in a stream
    size_t size;
    int traits;
    void (*read)(void* value, StreamReadTransfer& transfer);
    void (*write)(void* value, StreamWriteTransfer& transfer);
    void (*remap)(void* value, PointerRemapTransfer& transfer);
    void (*describe)(void* value, const char* name, uint32_t metaFlags, TypeTreeBuildTransfer& transfer);

    template <class V> static void Transfer(void* at, auto& transfer) {
        V value{};
        if constexpr (std::is_trivially_copyable_v<V>) { // it may lie in a script object, aligned for less
            if (at && !transfer.IsReading()) memcpy(static_cast<void*>(&value), at, sizeof value);
            StoredForm<V>::Transfer(value, transfer);
            if (at && transfer.IsReading()) memcpy(at, &value, sizeof value);
        } else
            StoredForm<V>::Transfer(at ? *static_cast<V*>(at) : value, transfer);
    }
    template <class V>
    static void Describe(void* at, const char* name, uint32_t metaFlags, TypeTreeBuildTransfer& transfer) {
        V value{};
        transfer.Transfer(value, name, metaFlags);
        RebaseLastField(transfer, &value, sizeof value, at);
    }

private:
    /// The field was described on a copy: its nodes get the addresses that they have in the original, or none.
    static void RebaseLastField(TypeTreeBuildTransfer& transfer, const void* copy, size_t size, void* original);
};
template <class V, int traits = 0> constexpr EngineValue kEngineValue{sizeof(V),
                                                                      traits,
                                                                      EngineValue::Transfer<V>,
                                                                      EngineValue::Transfer<V>,
                                                                      EngineValue::Transfer<V>,
                                                                      EngineValue::Describe<V>};

/// Names the script type that stands for such a value. A struct has its layout; objects of a class describe a field
/// "m_Ptr", which points to theirs. In the function that registers the area.
void RegisterEngineValue(std::string_view scriptType, const EngineValue& value);
const EngineValue* FindEngineValue(std::string_view scriptType); // null for any other type
