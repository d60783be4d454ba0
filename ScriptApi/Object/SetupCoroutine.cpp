#include "ScriptApi/Object/SetupCoroutine.h"
#include <algorithm>

namespace UlmarEngine {

static Value Invoke(const Type& type, const Method* method, ScriptObject* target, const String& name,
                    std::span<Value> arguments) {
    if (!method) throw MissingMethodException("Method '" + String(type.name) + "." + name + "' not found.");
    Value result;
    if (!method->Invoke(target, arguments, &result))
        throw ArgumentException("Method '" + String(type.name) + "." + name + "' takes another argument.");
    return result;
}

Value SetupCoroutine::InvokeMember(ScriptObject* behaviour, const String& name, const Value& variable) {
    if (!behaviour) throw NullReferenceException();
    const Type& type = behaviour->GetType();
    Value argument = variable;
    const Type* argumentType = argument.GetType();
    const size_t count = argumentType != nullptr;
    return Invoke(type, type.FindMethod(name.Utf8(), {&argumentType, count}), behaviour, name, {&argument, count});
}

Value SetupCoroutine::InvokeStatic(const Type* klass, const String& name, const Value& variable) {
    if (!klass) throw NullReferenceException();
    Value argument = variable;
    const size_t count = argument != nullptr;
    auto method = std::ranges::find_if(klass->methods, [&, wanted = name.Utf8()](const Method& each) {
        return each.function && each.name == wanted && each.parameters.size() == count &&
               (!count || each.parameters[0].type->Takes(*argument.GetType()));
    });
    return Invoke(*klass, method == klass->methods.end() ? nullptr : &*method, nullptr, name, {&argument, count});
}

} // namespace UlmarEngine
