#pragma once
#include "Runtime/Serialize/Script/SerializationCommands.h"
#include <functional>

class StreamReadTransfer;
class StreamWriteTransfer;
class PointerRemapTransfer;
class TypeTreeBuildTransfer;

// Transfers of a script object's stored fields, which follow those of its engine object. Each of them first creates an
// object for a null field of a plain script class.

/// Calls OnAfterDeserialize.
void ReadScriptInstanceFields(StreamReadTransfer& transfer, Script::ScriptObject& instance,
                              const SerializationCommandCache& commands);
/// Calls OnBeforeSerialize.
void WriteScriptInstanceFields(StreamWriteTransfer& transfer, Script::ScriptObject& instance,
                               const SerializationCommandCache& commands);
/// Calls OnBeforeSerialize, and OnAfterDeserialize when it stores the results.
void RemapScriptInstanceReferences(PointerRemapTransfer& transfer, Script::ScriptObject& instance,
                                   const SerializationCommandCache& commands);
/// Depends only on the class: the instance may be null.
void BuildScriptInstanceTypeTree(TypeTreeBuildTransfer& transfer, Script::ScriptObject* instance,
                                 const SerializationCommandCache& commands);

/// Visits each reference to an engine object. Creates no objects and calls no script code.
void ForEachScriptReference(Script::ScriptObject& instance, const SerializationCommandCache& commands,
                            const std::function<void(const Script::AnyRef& reference)>& visit);

// Overloads for Transfer templates
inline void TransferScriptFields(StreamReadTransfer& transfer, Script::ScriptObject& instance,
                                 const SerializationCommandCache& commands) {
    ReadScriptInstanceFields(transfer, instance, commands);
}
inline void TransferScriptFields(StreamWriteTransfer& transfer, Script::ScriptObject& instance,
                                 const SerializationCommandCache& commands) {
    WriteScriptInstanceFields(transfer, instance, commands);
}
inline void TransferScriptFields(PointerRemapTransfer& transfer, Script::ScriptObject& instance,
                                 const SerializationCommandCache& commands) {
    RemapScriptInstanceReferences(transfer, instance, commands);
}
inline void TransferScriptFields(TypeTreeBuildTransfer& transfer, Script::ScriptObject& instance,
                                 const SerializationCommandCache& commands) {
    BuildScriptInstanceTypeTree(transfer, &instance, commands);
}
