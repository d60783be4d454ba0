#include "Runtime/Serialize/Script/ScriptFields.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptCore/Exception.h"
#include <cstring>
#include <mutex>
#include <unordered_map>

using Script::AnyRef;
using Script::Field;
using Script::Method;
using Script::ScriptObject;
using Script::String;
using Script::Type;
using Script::TypeKind;

namespace {
constexpr int kDepthLimit = 8;

enum class Op : uint8_t { Bytes, Text, Reference, Inline, Object, List, BeforeSerialize, AfterDeserialize };
struct Command {
    Op op;
    bool align;     // after it
    int32_t offset; // from the object or list element that holds the field
    int32_t size;   // of Bytes
    int32_t count;  // how many commands after it belong to it
    const Type* type;
    const Method* callback;
};

/// Turns the description of a class into commands.
class CommandBuilder {
public:
    std::vector<Command> commands;

    void AddClass(const Type& type, int depth, bool isBase = false) {
        static const Type* const receiver = Type::Find("UlmarEngine.ISerializationCallbackReceiver");
        const bool hasCallbacks = !isBase && receiver && receiver->IsAssignableFrom(type);
        if (hasCallbacks) AddCallback(Op::BeforeSerialize, type, "OnBeforeSerialize");
        if (type.base) AddClass(*type.base, depth, true);
        for (const Field& field : type.fields)
            if (IsStored(field, type, depth)) AddVariable(*field.type, int32_t(field.offset), depth, field, type);
        if (hasCallbacks) AddCallback(Op::AfterDeserialize, type, "OnAfterDeserialize");
    }

private:
    static const Type& EngineObject() {
        static const Type& type = *Type::Find("UlmarEngine.Object");
        return type;
    }
    static bool IsStoredKind(const Type& type) {
        if (type.isEnum) return true;
        switch (type.kind) {
        case TypeKind::Char:
        case TypeKind::Int16:
        case TypeKind::UInt16:
        case TypeKind::UInt32:
        case TypeKind::Int64:
        case TypeKind::UInt64: return false;
        default: return true;
        }
    }
    bool IsStored(const Field& field, const Type& owner, int depth) {
        const Type& type = *field.type;
        if (field.Attribute<Script::NonSerialized>() || !IsStoredKind(type)) return false;
        if (type.kind == TypeKind::Array && !IsStoredKind(*type.element)) return false;
        if (type.kind == TypeKind::Class && type.element == &owner && !EngineObject().IsAssignableFrom(owner))
            return false;
        if (depth < kDepthLimit ||
            (type.kind != TypeKind::Class && type.kind != TypeKind::List && type.kind != TypeKind::Array))
            return true;
        if (!std::exchange(m_IsTooDeepReported, true))
            ReportError(
                "Serialization depth limit exceeded at '%s'. There may be an object composition cycle in one or "
                "more of your serialized classes.",
                owner.name.c_str());
        return false;
    }

    void Add(Op op, const Type& type, int32_t offset, bool align = false, size_t size = 0) {
        commands.push_back({op, align, offset, int32_t(size), 0, &type, nullptr});
    }
    void AddCallback(Op op, const Type& type, const char* name) {
        if (const Method* method = type.FindMethod(name)) commands.push_back({op, false, 0, 0, 0, &type, method});
    }
    template <class F> void AddNested(Op op, const Type& type, int32_t offset, F below) {
        const size_t at = commands.size();
        Add(op, type, offset);
        below();
        commands[at].count = int32_t(commands.size() - at - 1);
    }

    /// A field, or a list's element at offset 0.
    void AddVariable(const Type& type, int32_t offset, int depth, const Field& field, const Type& owner) {
        static constexpr const char* kPlainStructs[] = {"Vector2",   "Vector3", "Vector4", "Rect",    "Quaternion",
                                                        "Matrix4x4", "Bounds",  "Color",   "Color32", "LayerMask"};
        const bool isPlainStruct =
            type.kind == TypeKind::Struct &&
            std::any_of(std::begin(kPlainStructs), std::end(kPlainStructs),
                        [&](const char* name) { return type.name == std::string("UlmarEngine.") + name; });
        if (type.isEnum && type.kind != TypeKind::Int32 && type.kind != TypeKind::Byte)
            ReportError("Unsupported enum type '%s' used for field '%s' in class '%s'", type.name.c_str(),
                        std::string(field.name).c_str(), owner.name.c_str());
        else if (type.kind >= TypeKind::Boolean && type.kind <= TypeKind::Double)
            Add(Op::Bytes, type, offset, type.storage->size == 1, type.storage->size);
        else if (isPlainStruct)
            Add(Op::Bytes, type, offset, false, type.storage->size);
        else if (type.kind == TypeKind::String)
            Add(Op::Text, type, offset, true);
        else if (type.kind == TypeKind::Class && type.element) {
            if (EngineObject().IsAssignableFrom(*type.element))
                Add(Op::Reference, type, offset);
            else if (type.element->Attribute<Script::Serializable>())
                AddNested(Op::Object, type, offset, [&] { AddClass(*type.element, depth + 1); });
        } else if (type.kind == TypeKind::List || type.kind == TypeKind::Array) {
            const size_t before = commands.size();
            AddNested(Op::List, type, offset, [&] { AddVariable(*type.element, 0, depth, field, owner); });
            if (commands.size() == before + 1) commands.pop_back();
        } else if (type.Attribute<Script::Serializable>() && !type.isAbstract)
            AddNested(Op::Inline, type, offset, [&] { AddClass(type, depth + 1); });
    }

    bool m_IsTooDeepReported = false;
};

const std::vector<Command>& CommandsOf(const Type& type) {
    static std::mutex s_Mutex;
    static std::unordered_map<const Type*, std::vector<Command>> s_Commands;
    std::lock_guard lock(s_Mutex);
    auto [at, isNew] = s_Commands.try_emplace(&type);
    if (isNew) {
        CommandBuilder builder;
        builder.AddClass(type, 0);
        at->second = std::move(builder.commands);
    }
    return at->second;
}

/// A null field of a stored class gets a new object.
char* ObjectIn(AnyRef& reference, const Type& type) {
    if (!reference.Record()) {
        ScriptObject* made = type.element->create();
        reference = AnyRef(made);
        made->Record().counted = true;
    }
    return reinterpret_cast<char*>(reference.Object());
}

void CallBack(const Command& command, char* object) {
    try {
        command.callback->call(*command.callback, reinterpret_cast<ScriptObject*>(object), nullptr, nullptr);
    } catch (const std::exception& exception) {
        ReportError("%s.%s: %s", command.type->name.c_str(), std::string(command.callback->name).c_str(),
                    exception.what());
    }
}

/// Runs commands; the three uses below differ in what they do with a value.
template <class Use> void Run(Use& use, const Command* command, const Command* end, char* base) {
    for (; command != end; command += 1 + command->count) {
        const Command *below = command + 1, *belowEnd = below + command->count;
        char* at = base + command->offset;
        switch (command->op) {
        case Op::Bytes: use.Bytes(at, size_t(command->size)); break;
        case Op::Text: use.Text(*reinterpret_cast<String*>(at)); break;
        case Op::Reference: use.Reference(*reinterpret_cast<AnyRef*>(at), *command->type->element); break;
        case Op::Inline: Run(use, below, belowEnd, at); break;
        case Op::Object: Run(use, below, belowEnd, ObjectIn(*reinterpret_cast<AnyRef*>(at), *command->type)); break;
        case Op::List: {
            const size_t size = command->type->element->storage->size;
            const int count = use.Count(command->type->storage->items(at, -1).count);
            auto items = command->type->storage->items(at, count);
            if (below->op == Op::Bytes && size_t(below->size) == size) {
                use.Bytes(items.data, size_t(count) * size);
                if (below->align) use.Align();
            } else
                for (int i = 0; i < count; ++i) Run(use, below, belowEnd, items.data + size_t(i) * size);
            break;
        }
        case Op::BeforeSerialize:
            if (Use::kCallsBefore) CallBack(*command, base);
            break;
        case Op::AfterDeserialize:
            if (use.CallsAfter()) CallBack(*command, base);
            break;
        }
        if (command->align) use.Align();
    }
}
template <class Use> void Run(Use use, ScriptObject& instance, const Type& type) {
    const std::vector<Command>& commands = CommandsOf(type);
    Run(use, commands.data(), commands.data() + commands.size(), reinterpret_cast<char*>(&instance));
}

struct Reader {
    StreamReadTransfer& transfer;
    static constexpr bool kCallsBefore = false;
    bool CallsAfter() const { return true; }
    void Bytes(void* to, size_t size) { transfer.Read(to, size); }
    void Text(String& text) {
        std::string utf8(transfer.ReadCount(1), '\0');
        transfer.Read(utf8.data(), utf8.size());
        text = std::string_view(utf8.c_str());
    }
    void Reference(AnyRef& reference, const Type& type) {
        InstanceID id = 0;
        transfer.TransferReference(id);
        reference = AnyRef(id, type);
    }
    int Count(int) { return int(transfer.ReadCount(1)); }
    void Align() { transfer.Align(); }
};

struct Writer {
    StreamWriteTransfer& transfer;
    static constexpr bool kCallsBefore = true;
    bool CallsAfter() const { return false; }
    void Bytes(const void* from, size_t size) { transfer.Write(from, size); }
    void Text(const String& text) {
        std::string utf8 = text.Utf8();
        Count(int(std::strlen(utf8.c_str())));
        transfer.Write(utf8.c_str(), std::strlen(utf8.c_str()));
    }
    void Reference(const AnyRef& reference, const Type&) {
        InstanceID id = reference.GetStoredID();
        transfer.TransferReference(id);
    }
    int Count(int count) {
        transfer.Write(&count, 4);
        return count;
    }
    void Align() { transfer.Align(); }
};

struct NoBytes {
    void Bytes(const void*, size_t) {}
    void Text(const String&) {}
    int Count(int count) { return count; }
    void Align() {}
};
struct Remapper : NoBytes {
    PointerRemapTransfer& transfer;
    explicit Remapper(PointerRemapTransfer& remap) : transfer(remap) {}
    static constexpr bool kCallsBefore = true;
    bool CallsAfter() const { return transfer.StoresResults(); }
    void Reference(AnyRef& reference, const Type& type) {
        InstanceID id = reference.GetStoredID();
        if (transfer.TransferReference(id)) reference = AnyRef(id, type);
    }
};
struct Visitor : NoBytes {
    const std::function<void(AnyRef&, const Type&)>& visit;
    explicit Visitor(const std::function<void(AnyRef&, const Type&)>& function) : visit(function) {}
    static constexpr bool kCallsBefore = false;
    bool CallsAfter() const { return false; }
    void Reference(AnyRef& reference, const Type& type) { visit(reference, type); }
};
} // namespace

void ReadScriptInstanceFields(StreamReadTransfer& transfer, ScriptObject& instance, const Type& type) {
    Run(Reader{transfer}, instance, type);
}
void WriteScriptInstanceFields(StreamWriteTransfer& transfer, ScriptObject& instance, const Type& type) {
    Run(Writer{transfer}, instance, type);
}
void RemapScriptInstanceReferences(PointerRemapTransfer& transfer, ScriptObject& instance, const Type& type) {
    Run(Remapper(transfer), instance, type);
}
void ForEachScriptReference(ScriptObject& instance, const Type& type,
                            const std::function<void(AnyRef&, const Type&)>& visit) {
    Run(Visitor(visit), instance, type);
}
