#pragma once
#include "Runtime/Transfer/Transfer.h"
#include <string_view>

// Meta flags of script fields.
constexpr uint32_t kScriptField = 0x800, kScriptBool = 0x100;

/// How a value type of the engine, such as Vector3f, is stored. A script field of the corresponding script type is
/// stored the same way. If the value is null, reading skips the stored data and writing writes the default.
struct EngineValue {
    enum Traits { kPlain = 1, kHoldsReferences = 2 }; // plain: the same bytes in memory and in a stream
    size_t size;
    int traits;
    void (*read)(void* value, StreamReadTransfer& transfer);
    void (*write)(void* value, StreamWriteTransfer& transfer);
    void (*remap)(void* value, PointerRemapTransfer& transfer);
    void (*describe)(void* value, const char* name, uint32_t metaFlags, TypeTreeBuildTransfer& transfer);

    template <class V> static void Transfer(void* at, auto& transfer) {
        V value{};
        if constexpr (std::is_trivially_copyable_v<V>) { // copied, since a script object may align it less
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
    /// For a field that was described on a copy: its nodes get the addresses in the original, or null without one.
    static void RebaseLastField(TypeTreeBuildTransfer& transfer, const void* copy, size_t size, void* original);
};
template <class V, int traits = 0> constexpr EngineValue kEngineValue{sizeof(V),
                                                                      traits,
                                                                      EngineValue::Transfer<V>,
                                                                      EngineValue::Transfer<V>,
                                                                      EngineValue::Transfer<V>,
                                                                      EngineValue::Describe<V>};

/// Adds a script type for an engine value; called from an area's registration function. A script struct must have the
/// value's layout; a script class must describe a field "m_Ptr", which points to the value.
void RegisterEngineValue(std::string_view scriptType, const EngineValue& value);
const EngineValue* FindEngineValue(std::string_view scriptType); // null for any other type
