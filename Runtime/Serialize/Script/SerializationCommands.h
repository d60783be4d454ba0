#pragma once
#include "Runtime/Core/Memory.h"
#include "ScriptCore/Type.h"
#include <memory>

struct EngineValue;
struct SerializationCommandList;

/// What a transfer does with one stored field of a script object.
struct SerializationCommand {
    enum Form : uint8_t {
        Bytes, // numbers and plain values, copied as they are
        Bool,  // one byte, where a stream may hold any value for true
        Text,
        Reference,   // to an engine object
        Value,       // an engine value whose stored form differs from memory
        ValueObject, // a script object that holds an engine value
        Struct,      // a script struct, inside the object's memory
        Object       // a reference to a plain script object
    };
    Form form;                  // how a value is stored; of a list or an array, each element
    bool isAligned;             // padding to 4 bytes follows
    int32_t offset;             // from the start of the object to the field, in bytes
    uint32_t size;              // bytes of one value, in memory as in a stream; for Bytes and Bool only
    uint32_t smallestSize;      // least number of bytes that one value takes in a stream
    int32_t pointerOffset;      // offset of m_Ptr in a ValueObject
    const Script::Field* field; // the described field
    const Script::Type* list;   // type of the list or array; null for a single value
    const Script::Type* type;   // type of the value, or of the elements
    union {
        const EngineValue* value;               // for all forms but Struct and Object
        const SerializationCommandList* fields; // for Struct and Object
    };
    const Script::Method* afterDeserialize; // called after a ValueObject was read, or null
};

/// The stored fields of a class, base class first. Nesting is limited, so a class has one list for each depth.
struct SerializationCommandList : Labeled<MemLabel::ScriptRuntime> {
    using Commands = Vector<SerializationCommand, MemLabel::DynamicArray>;
    Commands all;
    Commands references;       // fields that may hold references to engine objects, or callback receivers
    uint32_t smallestSize = 0; // least number of bytes that an object takes in a stream
    Script::ISerializationCallbackReceiver* (*receiver)(void* object) = nullptr;
};

/// The commands of one script class. The first transfer of one of its objects builds them, on any thread; they never
/// change afterwards.
class SerializationCommandCache {
public:
    explicit SerializationCommandCache(const Script::Type& type) : m_Type(type) {}
    ~SerializationCommandCache();
    const SerializationCommandList& GetSerializationCommandList() const {
        const Lists* lists = m_Lists.load(std::memory_order_acquire);
        return *(lists ? *lists : Build()).front();
    }

private:
    struct Lists : Labeled<MemLabel::ScriptRuntime>,
                   Vector<std::unique_ptr<SerializationCommandList>, MemLabel::DynamicArray> {};
    class Builder;
    const Lists& Build() const;

    const Script::Type& m_Type;
    mutable std::atomic<const Lists*> m_Lists = nullptr;
};
