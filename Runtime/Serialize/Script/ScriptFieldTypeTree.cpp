// Script fields in type trees. A node has the address of its field, by which animation binds to it; texts, lists and
// script objects around an engine value have none.
#include "Runtime/Serialize/Script/EngineValue.h"
#include "Runtime/Serialize/Script/ScriptFieldObject.h"
#include "Runtime/Serialize/Script/ScriptFields.h"

using Command = SerializationCommand;

namespace {
struct Describer {
    TypeTreeBuildTransfer& transfer;
    InstanceID owner;

    /// The object is null inside a list, where one description stands for all elements.
    void DescribeFields(const SerializationCommandList& list, char* object) {
        for (const Command& command : list.all) {
            char* at = object ? object + command.offset : nullptr;
            const uint32_t metaFlags = kScriptField | (command.form == Command::Bool ? kScriptBool : 0);
            if (command.list)
                DescribeScriptListField(command, metaFlags);
            else
                DescribeValue(command, command.field->name.data(), nullptr, metaFlags, at);
            if (command.isAligned) transfer.Align();
        }
    }

    void DescribeValue(const Command& command, const char* name, const char* typeName, uint32_t metaFlags, char* at) {
        switch (command.form) {
        case Command::Reference: {
            InstanceID id = 0;
            transfer.BeginField(name, ("PPtr<$" + NameOfClass(command) + ">").c_str(), at, metaFlags);
            transfer.TransferReference(id);
            return transfer.EndField();
        }
        case Command::Struct:
        case Command::Object:
            if (command.form == Command::Object)
                at = GetOrCreateScriptFieldObject(reinterpret_cast<Script::AnyRef*>(at), *command.type, owner);
            transfer.BeginField(name, typeName ? typeName : NameOfClass(command).c_str(), at, metaFlags);
            DescribeFields(*command.fields, at);
            return transfer.EndField();
        case Command::Text:
        case Command::ValueObject: return command.value->describe(nullptr, name, metaFlags, transfer);
        default: return command.value->describe(at, name, metaFlags, transfer);
        }
    }

    void DescribeScriptListField(const Command& command, uint32_t metaFlags) {
        const bool isNested = command.form >= Command::Struct;
        transfer.BeginField(command.field->name.data(), isNested ? NameOfClass(command).c_str() : "vector", nullptr,
                            metaFlags);
        transfer.BeginArrayField("Array", "Array", nullptr, 0);
        DescribeValue(command, "data", "Generic Script", 0, nullptr);
        transfer.EndVariableSizeField();
        if (command.type->kind == Script::TypeKind::Boolean || command.type->kind == Script::TypeKind::Byte)
            transfer.Align();
        transfer.EndField();
    }

    static std::string NameOfClass(const Command& command) {
        const Script::Type& type = *command.type;
        return std::string((type.element ? *type.element : type).ShortName());
    }
};
} // namespace

void BuildScriptInstanceTypeTree(TypeTreeBuildTransfer& transfer, Script::ScriptObject* instance,
                                 const SerializationCommandCache& commands) {
    Describer{transfer, instance ? instance->Record().instanceID : 0}.DescribeFields(
        commands.GetSerializationCommandList(), reinterpret_cast<char*>(instance));
}
