/*
 * Calls a method by name with one argument or none, and returns its result. Both entry points view
 * the argument as a list of zero or one values and end in the same Invoke. They differ in the
 * lookup: an object's type is asked through FindMethod, while static calls scan the type's method
 * table.
 */
#include "ScriptApi/Object/SetupCoroutine.h"

namespace UlmarEngine {
namespace {
using Arguments = std::span<Value>;

/// The argument as a list, which is empty for null.
Arguments ListOf(Value& argument) { return {&argument, argument == nullptr ? 0u : 1u}; }

const Method* FindStaticMethod(const Type& type, std::string_view name, Arguments arguments) {
    for (const Method& method : type.methods) {
        if (!method.function || method.name != name || method.parameters.size() != arguments.size()) continue;
        // The first match in table order wins. One check is enough, as ListOf never makes more
        // than one argument.
        if (arguments.empty() || method.parameters[0].type->Takes(*arguments[0].GetType())) return &method;
    }
    return nullptr;
}

Value Invoke(const Type& type, const Method* method, ScriptObject* target, const String& name, Arguments arguments) {
    if (!method) throw MissingMethodException("Method '" + String(type.name) + "." + name + "' not found.");
    Value result;
    if (!method->Invoke(target, arguments, &result))
        throw ArgumentException("Method '" + String(type.name) + "." + name + "' takes another argument.");
    return result;
}
} // namespace

Value SetupCoroutine::InvokeMember(ScriptObject* behaviour, const String& name, const Value& variable) {
    if (!behaviour) throw NullReferenceException();
    const Type& type = behaviour->GetType();
    // The list only points to this copy, so the copy has to live until the call returns.
    Value argument = variable;
    const Type* argumentType = argument.GetType();
    const Arguments arguments = ListOf(argument);
    // For a null argument the size is 0, which leaves argumentType out of the lookup.
    const Method* method = type.FindMethod(name.Utf8(), {&argumentType, arguments.size()});
    return Invoke(type, method, behaviour, name, arguments);
}

Value SetupCoroutine::InvokeStatic(const Type* klass, const String& name, const Value& variable) {
    if (!klass) throw NullReferenceException();
    Value argument = variable;
    const Arguments arguments = ListOf(argument);
    return Invoke(*klass, FindStaticMethod(*klass, name.Utf8(), arguments), nullptr, name, arguments);
}

} // namespace UlmarEngine
