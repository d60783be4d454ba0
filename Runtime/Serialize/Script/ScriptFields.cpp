#include "Runtime/Serialize/Script/ScriptFields.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Serialize/Script/EngineValue.h"
#include "Runtime/Serialize/Script/ScriptFieldObject.h"

using Script::AnyRef;
using Script::ScriptObject;
using Script::Storage;
using Script::String;
using Command = SerializationCommand;

namespace {

// ---- walking over commands. If a constructor threw, there is no object and the addresses of its values are null, but
// they are visited all the same, so that a stream stays in step.

template <class Visitor>
void RunScriptFieldCommands(Visitor& visitor, const SerializationCommandList& list, char* object);

template <class Visitor> void RunValue(Visitor& visitor, const Command& command, char* at) {
    switch (command.form) {
    case Command::Bytes:
    case Command::Bool: return visitor.Bytes(command, at, 1);
    case Command::Text: return visitor.Text(reinterpret_cast<String*>(at));
    case Command::Reference: return visitor.Reference(reinterpret_cast<AnyRef*>(at), *command.type->element);
    case Command::Value: return visitor.Value(*command.value, at);
    case Command::ValueObject: {
        if (command.type->element) return visitor.ValueObject(command, reinterpret_cast<AnyRef*>(at));
        AnyRef inside(reinterpret_cast<ScriptObject*>(at)); // the object itself lies in the field
        return visitor.ValueObject(command, &inside);
    }
    case Command::Struct: return RunScriptFieldCommands(visitor, *command.fields, at);
    case Command::Object:
        return RunScriptFieldCommands(visitor, *command.fields,
                                      visitor.Object(reinterpret_cast<AnyRef*>(at), *command.type));
    }
}
template <class Visitor> void RunList(Visitor& visitor, const Command& command, char* list) {
    const Storage::Items items = visitor.Items(command, list);
    if (command.form <= Command::Bool) return visitor.Bytes(command, items.data, size_t(items.count));
    const size_t step = items.data ? command.type->storage->size : 0;
    for (int i = 0; i < items.count; ++i) RunValue(visitor, command, items.data + step * size_t(i));
}
template <class Visitor>
void RunScriptFieldCommands(Visitor& visitor, const SerializationCommandList& list, char* object) {
    auto* receiver = list.receiver && object ? list.receiver(object) : nullptr;
    if (receiver && Visitor::kCallsBefore) CallScript(visitor.owner, [&] { receiver->OnBeforeSerialize(); });
    for (const Command& command : Visitor::kWantsAll ? list.all : list.references) {
        char* at = object ? object + command.offset : nullptr;
        if (command.form == Command::Bytes && !command.list) [[likely]]
            visitor.Bytes(command, at, 1);
        else if (command.list)
            RunList(visitor, command, at);
        else
            RunValue(visitor, command, at);
        if (command.isAligned) visitor.Align();
    }
    if (receiver && visitor.CallsAfter()) CallScript(visitor.owner, [&] { receiver->OnAfterDeserialize(); });
}
template <class Visitor> void Run(Visitor visitor, ScriptObject& instance, const SerializationCommandCache& commands) {
    visitor.owner = instance.Record().instanceID;
    RunScriptFieldCommands(visitor, commands.GetSerializationCommandList(), reinterpret_cast<char*>(&instance));
}

struct VisitorBase {
    InstanceID owner = 0;
    char* Object(AnyRef* field, const Script::Type& type) { return GetOrCreateScriptFieldObject(field, type, owner); }

    /// The engine value that the script object in a field holds, or null.
    void* ValueOf(const Command& command, AnyRef* field) {
        char* object = Object(field, *command.type);
        return object ? *reinterpret_cast<void**>(object + command.pointerOffset) : nullptr;
    }
    void AfterDeserialize(const Command& command, AnyRef* field) {
        if (const Script::Method* method = command.afterDeserialize; method && field && *field)
            CallScript(owner, [&] { method->Invoke(field->Object(), {}); });
    }
};
InstanceID StoredID(const AnyRef& reference) { // 0 for a destroyed object
    return reference.IsPending() || reference ? reference.GetStoredID() : 0;
}
Storage::Items ItemsOf(const Command& command, char* list, int resizeTo = -1) {
    return list ? command.list->storage->items(list, resizeTo) : Storage::Items{nullptr, 0};
}

// ---- the transfers

struct Reader : VisitorBase {
    StreamReadTransfer& transfer;
    explicit Reader(StreamReadTransfer& from) : transfer(from) {}
    static constexpr bool kWantsAll = true, kCallsBefore = false;
    static bool CallsAfter() { return true; }

    void Bytes(const Command& command, char* at, size_t count) {
        const size_t size = command.size * count;
        if (!at) return transfer.Skip(size);
        transfer.Read(at, size);
        if (command.form == Command::Bool)
            for (size_t i = 0; i < size; ++i) at[i] = at[i] != 0;
    }
    void Text(String* text) {
        TempVector<char> utf8(transfer.ReadCount(1) + 1);
        transfer.Read(utf8.data(), utf8.size() - 1);
        transfer.Align();
        if (text) *text = utf8.data(); // up to the first zero
    }
    void Reference(AnyRef* reference, const Script::Type& type) {
        InstanceID id = 0;
        transfer.TransferReference(id);
        if (reference) *reference = AnyRef(id, type);
    }
    void Value(const EngineValue& value, char* at) { value.read(at, transfer); }
    void ValueObject(const Command& command, AnyRef* field) {
        command.value->read(ValueOf(command, field), transfer);
        AfterDeserialize(command, field);
    }
    /// Keeps the elements if the list has the right length already, else replaces them all.
    Storage::Items Items(const Command& command, char* list) {
        constexpr size_t kMostEmpty = 0xFFFF; // limit for elements that take no bytes in the stream
        size_t count = transfer.ReadCount(command.smallestSize);
        if (!command.smallestSize && count > kMostEmpty) {
            ReportErrorAbout(owner, "The list '%s' has too many elements: %zu.", command.field->name.data(), count);
            count = 0;
        }
        if (!list) return {nullptr, int(count)};
        if (ItemsOf(command, list).count != int(count)) ItemsOf(command, list, 0);
        return ItemsOf(command, list, int(count));
    }
    void Align() { transfer.Align(); }
};

struct Writer : VisitorBase {
    StreamWriteTransfer& transfer;
    explicit Writer(StreamWriteTransfer& to) : transfer(to) {}
    static constexpr bool kWantsAll = true, kCallsBefore = true;
    static bool CallsAfter() { return false; }

    void Bytes(const Command& command, const char* at, size_t count) {
        if (at || !count) return transfer.Write(at, command.size * count);
        for (size_t size = command.size * count; size; --size) transfer.Write("", 1);
    }
    void Text(const String* text) {
        const std::string utf8 = text ? text->Utf8() : "";
        const int32_t size = int32_t(strlen(utf8.c_str()));
        transfer.Write(&size, 4);
        transfer.Write(utf8.data(), size_t(size));
        transfer.Align();
    }
    void Reference(const AnyRef* reference, const Script::Type&) {
        InstanceID id = reference ? StoredID(*reference) : 0;
        transfer.TransferReference(id);
    }
    void Value(const EngineValue& value, char* at) { value.write(at, transfer); }
    void ValueObject(const Command& command, AnyRef* field) { // creates no object for a null field
        command.value->write(field && *field ? ValueOf(command, field) : nullptr, transfer);
    }
    Storage::Items Items(const Command& command, char* list) {
        const Storage::Items items = ItemsOf(command, list);
        transfer.Write(&items.count, 4);
        return items;
    }
    void Align() { transfer.Align(); }
};

struct ReferenceVisitor : VisitorBase { // visits only fields that can hold references
    static constexpr bool kWantsAll = false;
    void Bytes(const Command&, const char*, size_t) {}
    void Text(const String*) {}
    void Value(const EngineValue&, char*) {}
    Storage::Items Items(const Command& command, char* list) { return ItemsOf(command, list); }
    void Align() {}
};
struct Remapper : ReferenceVisitor {
    PointerRemapTransfer& transfer;
    explicit Remapper(PointerRemapTransfer& remap) : transfer(remap) {}
    static constexpr bool kCallsBefore = true;
    bool CallsAfter() const { return transfer.StoresResults(); }

    void Reference(AnyRef* reference, const Script::Type& type) {
        if (!reference) return;
        InstanceID id = StoredID(*reference);
        if (transfer.TransferReference(id)) *reference = AnyRef(id, type);
    }
    void ValueObject(const Command& command, AnyRef* field) {
        if (void* value = ValueOf(command, field)) command.value->remap(value, transfer);
        AfterDeserialize(command, field);
    }
};
struct ReferenceCaller : ReferenceVisitor {
    const std::function<void(const AnyRef&)>& visit;
    explicit ReferenceCaller(const std::function<void(const AnyRef&)>& function) : visit(function) {}
    static constexpr bool kCallsBefore = false;
    static bool CallsAfter() { return false; }

    void Reference(const AnyRef* reference, const Script::Type&) {
        if (reference) visit(*reference);
    }
    void ValueObject(const Command&, const AnyRef*) {}
    char* Object(AnyRef* field, const Script::Type&) {
        return field && *field ? reinterpret_cast<char*>(field->Object()) : nullptr;
    }
};
} // namespace

void ReadScriptInstanceFields(StreamReadTransfer& transfer, ScriptObject& instance,
                              const SerializationCommandCache& commands) {
    Run(Reader(transfer), instance, commands);
}
void WriteScriptInstanceFields(StreamWriteTransfer& transfer, ScriptObject& instance,
                               const SerializationCommandCache& commands) {
    Run(Writer(transfer), instance, commands);
}
void RemapScriptInstanceReferences(PointerRemapTransfer& transfer, ScriptObject& instance,
                                   const SerializationCommandCache& commands) {
    const uint32_t outer = transfer.PushFieldFlags(kScriptField);
    Run(Remapper(transfer), instance, commands);
    transfer.PopFieldFlags(outer);
}
void ForEachScriptReference(ScriptObject& instance, const SerializationCommandCache& commands,
                            const std::function<void(const AnyRef&)>& visit) {
    Run(ReferenceCaller(visit), instance, commands);
}
