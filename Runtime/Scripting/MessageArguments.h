#pragma once
#include "Runtime/Objects/Messages/Messages.h"
#include "ScriptCore/Type.h"

/// What a message carries, as the script method's parameter of that type takes it.
Script::Value MakeScriptArgument(const MessageCall& call, const Script::Type& parameter);

/// In the function of the area whose records scripts get in a form of their own, such as collisions.
void SetMessageRecordConverter(MessageKind kind, Script::Value (*convert)(const void* record));
