#include "Runtime/Scripting/MessageArguments.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/ScriptHalf.h"

static Script::Value (*s_Converters[8])(const void* record);

void SetMessageRecordConverter(MessageKind kind, Script::Value (*convert)(const void* record)) {
    s_Converters[kind - kIntMessage] = convert;
}

/// A parameter may also be an enum, or a structure that holds just the number, such as NetworkPlayer.
static Script::Value MakeNumber(const int& number, const Script::Type& parameter) {
    const bool isMeaning = parameter.isEnum || parameter.kind == Script::TypeKind::Struct;
    return isMeaning && parameter.storage->size == sizeof number ? parameter.GetValue(&number) : Script::Value(number);
}

Script::Value MakeScriptArgument(const MessageCall& call, const Script::Type& parameter) {
    switch (call.kind) {
    case kNoMessageData:
    case kRecordMessage: return {};
    case kIntMessage: return MakeNumber(call.Get<int>(), parameter);
    case kBoolMessage: return call.Get<bool>();
    case kFloatMessage: return call.Get<float>();
    case kVectorMessage: return ToScript(call.Get<Vector3f>());
    case kScriptObjectMessage: return Script::Ref<Script::ScriptObject>(call.Get<Script::ScriptObject*>());
    case kContactMessage:
    case kContact2DMessage: {
        auto convert = s_Converters[call.kind - kIntMessage];
        return convert ? convert(call.Get<const void*>()) : Script::Value();
    }
    default: return Wrap<UlmarEngine::Object>(call.Get<Object*>());
    }
}
