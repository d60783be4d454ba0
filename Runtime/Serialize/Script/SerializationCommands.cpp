#include "Runtime/Serialize/Script/SerializationCommands.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ScriptingInterface.h"
#include "Runtime/Serialize/Script/EngineValue.h"
#include "ScriptCore/StackTrace.h"
#include <map>
#include <set>

using Script::Field;
using Script::Type;
using Script::TypeKind;

namespace {
constexpr int kDepthLimit = 8;
constexpr uint32_t kCountSize = 4, kReferenceSize = 8; // in a stream, in bytes; lists and texts begin with a count
constexpr uint32_t kSmallestSizeLimit = 1 << 20;       // keeps sums over nested classes from overflowing

bool IsListOrArray(const Type& type) { return type.kind == TypeKind::List || type.kind == TypeKind::Array; }
bool IsReference(const Type& type) { return type.kind == TypeKind::Class && type.element; }
bool IsNumber(const Type& type) { return type.kind >= TypeKind::Boolean && type.kind <= TypeKind::Double; }

/// Lists of these are stored, but neither single ones nor arrays.
bool IsStoredInListsOnly(const Type& type) {
    switch (type.kind) {
    case TypeKind::Char:
    case TypeKind::Int16:
    case TypeKind::UInt16:
    case TypeKind::UInt32:
    case TypeKind::Int64:
    case TypeKind::UInt64: return !type.isEnum;
    default: return false;
    }
}
bool IsSerializableNestedClass(const Type& type) { // names of generic instances contain '`'
    return type.Attribute<Script::Serializable>() && !type.isAbstract && type.name.find('`') == type.name.npos;
}

std::string NameOf(const Type& type) {
    return type.name.empty() ? Script::Demangled(type.id->name()) : std::string(type.ShortName());
}

bool HoldsReferences(const SerializationCommand& command) {
    switch (command.form) {
    case SerializationCommand::Reference: return true;
    case SerializationCommand::ValueObject: return command.value->traits & EngineValue::kHoldsReferences;
    case SerializationCommand::Struct:
    case SerializationCommand::Object: return !command.fields->references.empty() || command.fields->receiver;
    default: return false;
    }
}
} // namespace

class SerializationCommandCache::Builder {
public:
    explicit Builder(Lists& lists) : m_Lists(lists) {}

    /// A class that comes again at the same depth has the same commands.
    const SerializationCommandList& GetList(const Type& type, int depth) {
        SerializationCommandList*& list = m_Known[{&type, depth}];
        if (list) return *list;
        SerializationCommandList& made = *m_Lists.emplace_back(std::make_unique<SerializationCommandList>());
        list = &made;
        made.receiver = type.receiver;
        BuildScriptClassCommands(type, depth, made);
        return made;
    }

private:
    void BuildScriptClassCommands(const Type& type, int depth, SerializationCommandList& list) {
        if (type.name == "UlmarEngine.ScriptBehaviour" || type.name == "UlmarEngine.ScriptableObject") return;
        if (type.base) BuildScriptClassCommands(*type.base, depth, list);
        for (const Field& field : type.fields) {
            if (!IsScriptFieldSerializable(field, type, depth)) continue;
            SerializationCommand command{};
            command.field = &field;
            command.offset = int32_t(field.offset);
            command.list = IsListOrArray(*field.type) ? field.type : nullptr;
            command.type = command.list ? field.type->element : field.type;
            if (!SelectForm(command, type, depth)) continue;
            list.all.push_back(command);
            if (HoldsReferences(command)) list.references.push_back(command);
            const uint32_t smallestSize = command.list ? kCountSize : command.smallestSize;
            list.smallestSize = std::min(list.smallestSize + smallestSize, kSmallestSizeLimit);
        }
    }

    bool IsScriptFieldSerializable(const Field& field, const Type& owner, int depth) {
        const Type& type = *field.type;
        if (field.Attribute<Script::Private>() && !field.Attribute<Script::SerializeField>() &&
            !owner.Attribute<Script::SerializePrivateVariables>())
            return false;
        if (field.Attribute<Script::NonSerialized>() || IsStoredInListsOnly(type) ||
            (type.kind == TypeKind::Array && IsStoredInListsOnly(*type.element)))
            return false;
        if (type.element == &owner && IsReference(type) && !IsEngineObject(owner)) return false;
        if (depth >= kDepthLimit && (type.kind == TypeKind::Class || IsListOrArray(type))) {
            ReportDepthLimit(owner);
            return false;
        }
        return field.name.find('.') == field.name.npos;
    }

    /// Chooses how a value of the command's type is stored; false if it isn't stored.
    bool SelectForm(SerializationCommand& command, const Type& owner, int depth) {
        const Type& type = *command.type;
        if (IsNumber(type)) return SelectNumber(command, owner);
        if (type.kind == TypeKind::String) {
            command.form = SerializationCommand::Text;
            command.value = &kEngineValue<std::string>;
            command.smallestSize = kCountSize;
            return true;
        }
        const Type& held = IsReference(type) ? *type.element : type;
        if (const EngineValue* value = FindEngineValue(held.name)) return SelectEngineValue(command, *value, held);
        if (IsReference(type) && IsEngineObject(held)) {
            command.form = SerializationCommand::Reference;
            command.smallestSize = kReferenceSize;
            return true;
        }
        if (!IsSerializableNestedClass(held)) return false;
        if (IsReference(type) && !held.create) {
            if (IsFirstReport(held))
                ReportError("Class '%s' can't be stored in fields of others: it needs a constructor without arguments.",
                            NameOf(held).c_str());
            return false;
        }
        command.form = IsReference(type) ? SerializationCommand::Object : SerializationCommand::Struct;
        command.fields = &GetList(held, depth + 1);
        command.smallestSize = command.fields->smallestSize;
        return true;
    }

    bool SelectNumber(SerializationCommand& command, const Type& owner) {
        static constexpr const EngineValue* kNumbers[] = {
            &kEngineValue<uint8_t>, &kEngineValue<uint16_t>, &kEngineValue<int8_t>,  &kEngineValue<uint8_t>,
            &kEngineValue<int16_t>, &kEngineValue<uint16_t>, &kEngineValue<int32_t>, &kEngineValue<uint32_t>,
            &kEngineValue<int64_t>, &kEngineValue<uint64_t>, &kEngineValue<float>,   &kEngineValue<double>};
        const Type& type = *command.type;
        if (type.isEnum && type.kind != TypeKind::Int32 && type.kind != TypeKind::Byte) {
            if (IsFirstReport(*command.field))
                ReportError("Unsupported enum type '%s' used for field '%s' in class '%s'", NameOf(type).c_str(),
                            command.field->name.data(), NameOf(owner).c_str());
            return false;
        }
        command.form = type.kind == TypeKind::Boolean ? SerializationCommand::Bool : SerializationCommand::Bytes;
        command.value = kNumbers[int(type.kind) - int(TypeKind::Boolean)];
        command.size = command.smallestSize = uint32_t(command.value->size);
        command.isAligned = command.size < 4;
        return true;
    }

    bool SelectEngineValue(SerializationCommand& command, const EngineValue& value, const Type& type) {
        command.value = &value;
        if (type.kind != TypeKind::Class) {
            const bool isPlain = value.traits & EngineValue::kPlain;
            command.form = isPlain ? SerializationCommand::Bytes : SerializationCommand::Value;
            command.size = command.smallestSize = uint32_t(value.size);
            return true;
        }
        const Field* pointer = type.FindField("m_Ptr");
        if (!pointer) {
            if (IsFirstReport(type))
                ReportError("Class '%s' can't be stored: its description lacks m_Ptr.", NameOf(type).c_str());
            return false;
        }
        command.form = SerializationCommand::ValueObject;
        command.pointerOffset = int32_t(pointer->offset);
        command.afterDeserialize = type.FindMethod("InternalOnAfterDeserialize");
        command.smallestSize = 1;
        return true;
    }

    void ReportDepthLimit(const Type& type) {
        if (!IsFirstReport(*this)) return;
        const std::string space(type.Namespace());
        ReportErrorAbout(IScripting::installed ? IScripting::installed->FindScriptOfType(type) : 0,
                         "Serialization depth limit exceeded at '%s'. There may be an object composition cycle in one "
                         "or more of your serialized classes.",
                         (space.empty() ? NameOf(type) : space + "::" + NameOf(type)).c_str());
    }
    /// Keeps reports from being repeated, since a class may be visited at several depths.
    bool IsFirstReport(const auto& about) { return m_Reported.insert(&about).second; }
    bool IsEngineObject(const Type& type) const { return m_EngineObject && m_EngineObject->IsAssignableFrom(type); }

    Lists& m_Lists;
    std::map<std::pair<const Type*, int>, SerializationCommandList*> m_Known;
    std::set<const void*> m_Reported;
    const Type* const m_EngineObject = Type::Find("UlmarEngine.Object");
};

const SerializationCommandCache::Lists& SerializationCommandCache::Build() const {
    auto lists = std::make_unique<Lists>();
    Builder(*lists).GetList(m_Type, 0);
    const Lists* first = nullptr; // another thread may have built them first
    return m_Lists.compare_exchange_strong(first, lists.get()) ? *lists.release() : *first;
}
SerializationCommandCache::~SerializationCommandCache() { delete m_Lists.load(); }
