#pragma once
#include "Runtime/Serialize/Script/SerializationCommands.h"
#include <functional>

class StreamReadTransfer;
class StreamWriteTransfer;
class PointerRemapTransfer;
class TypeTreeBuildTransfer;

// The stored fields of a script object, after those of the engine object that it is half of. Whichever transfer it is,
// a null field of a plain script class gets a new object first.

/// Calls OnAfterDeserialize.
void ReadScriptInstanceFields(StreamReadTransfer& transfer, Script::ScriptObject& instance,
                              const SerializationCommandCache& commands);
/// Calls OnBeforeSerialize.
void WriteScriptInstanceFields(StreamWriteTransfer& transfer, Script::ScriptObject& instance,
                               const SerializationCommandCache& commands);
/// Calls OnBeforeSerialize, and OnAfterDeserialize when it stores the results.
void RemapScriptInstanceReferences(PointerRemapTransfer& transfer, Script::ScriptObject& instance,
                                   const SerializationCommandCache& commands);
/// The same for every object of the class; there needn't be one.
void BuildScriptInstanceTypeTree(TypeTreeBuildTransfer& transfer, Script::ScriptObject* instance,
                                 const SerializationCommandCache& commands);

/// Each reference to an engine object. Changes and calls nothing.
void ForEachScriptReference(Script::ScriptObject& instance, const SerializationCommandCache& commands,
                            const std::function<void(const Script::AnyRef& reference)>& visit);

// For Transfer templates.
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
