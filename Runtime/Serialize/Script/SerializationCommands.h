#pragma once
#include "Runtime/Core/Memory.h"
#include "ScriptCore/Type.h"
#include <memory>

struct EngineValue;
struct SerializationCommandList;

/// What a transfer does with one stored field of a script object.
struct SerializationCommand {
    enum Form : uint8_t {
        Bytes, // as they lie in memory
        Bool,  // the same, but a stream may hold any byte
        Text,
        Reference,   // to an object of the engine
        Value,       // of the engine, which a stream holds in another order
        ValueObject, // a script object around one
        Struct,      // inside the object that holds it
        Object       // a plain script object
    };
    Form form;                  // of the value; of a list or array: of each element
    bool isAligned;             // padding follows, to 4 bytes
    int32_t offset;             // in the object
    uint32_t size;              // of Bytes
    uint32_t smallestSize;      // of one value in a stream
    int32_t pointerOffset;      // in a ValueObject
    const Script::Field* field; // for its name
    const Script::Type* list;   // null for a single value
    const Script::Type* type;   // of the value
    union {
        const EngineValue* value;               // up to ValueObject
        const SerializationCommandList* fields; // of a Struct or Object
    };
    const Script::Method* afterDeserialize; // of a ValueObject that wants to hear of it
};

/// The stored fields of a class, base class first. Classes inside each other stop at a depth, so this depends on it.
struct SerializationCommandList : Labeled<MemLabel::ScriptRuntime> {
    using Commands = Vector<SerializationCommand, MemLabel::DynamicArray>;
    Commands all;
    Commands references; // those in which a reference to an object of the engine may lie, or an object to be called
    uint32_t smallestSize = 0; // of an object in a stream
    Script::ISerializationCallbackReceiver* (*receiver)(void* object) = nullptr;
};

/// Belongs to a script class. The first transfer of one of its objects, on any thread, works out what to do; that never
/// changes afterwards.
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
