#pragma once
#include "ScriptCore/Type.h"
#include <functional>

class StreamReadTransfer;
class StreamWriteTransfer;
class PointerRemapTransfer;
class TypeTreeBuildTransfer;

// The stored fields of a script object, base class first. Which ones, in which form and in which order is worked out
// once for each class.
void ReadScriptInstanceFields(StreamReadTransfer& transfer, Script::ScriptObject& instance, const Script::Type& type);
void WriteScriptInstanceFields(StreamWriteTransfer& transfer, Script::ScriptObject& instance, const Script::Type& type);
void RemapScriptInstanceReferences(PointerRemapTransfer& transfer, Script::ScriptObject& instance,
                                   const Script::Type& type);

inline void TransferScriptFields(StreamReadTransfer& transfer, Script::ScriptObject& instance,
                                 const Script::Type& type) {
    ReadScriptInstanceFields(transfer, instance, type);
}
inline void TransferScriptFields(StreamWriteTransfer& transfer, Script::ScriptObject& instance,
                                 const Script::Type& type) {
    WriteScriptInstanceFields(transfer, instance, type);
}
inline void TransferScriptFields(PointerRemapTransfer& transfer, Script::ScriptObject& instance,
                                 const Script::Type& type) {
    RemapScriptInstanceReferences(transfer, instance, type);
}
inline void TransferScriptFields(TypeTreeBuildTransfer&, Script::ScriptObject&, const Script::Type&) {}

/// Each reference to an engine object in a stored field.
void ForEachScriptReference(Script::ScriptObject& instance, const Script::Type& type,
                            const std::function<void(Script::AnyRef& reference, const Script::Type& type)>& visit);
