#include "Runtime/Scripting/MessageArguments.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include <cassert>

using RecordConverter = Script::Value (*)(const void* record);
static RecordConverter s_ContactConverter, s_Contact2DConverter;

void SetMessageRecordConverter(MessageKind kind, RecordConverter convert) {
    assert(kind == kContactMessage || kind == kContact2DMessage);
    (kind == kContactMessage ? s_ContactConverter : s_Contact2DConverter) = convert;
}
static Script::Value Convert(RecordConverter convert, const MessageCall& call) {
    return convert ? convert(call.Get<const void*>()) : Script::Value();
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
    case kContactMessage: return Convert(s_ContactConverter, call);
    case kContact2DMessage: return Convert(s_Contact2DConverter, call);
    default: return Wrap<UlmarEngine::Object>(call.Get<Object*>());
    }
}
