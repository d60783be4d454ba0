#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "ScriptCore/Type.h"

/// Converts the data of a message to the type of the script method's parameter.
Script::Value MakeScriptArgument(const MessageCall& call, const Script::Type& parameter);

/// Sets how records of this kind, such as collisions, become script objects. Called by the area that sends them, as it
/// binds its natives.
void SetMessageRecordConverter(MessageKind kind, Script::Value (*convert)(const void* record));
