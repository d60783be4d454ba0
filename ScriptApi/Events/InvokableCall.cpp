#include "ScriptApi/Events/InvokableCall.h"

#include <algorithm>
#include <cassert>

namespace UlmarEngine::Events {

static bool IsActionOf(const Method& method, std::span<const Type* const> argumentTypes) {
    return method.type == &TypeOf<void>() &&
           std::ranges::equal(method.parameters, argumentTypes, [](const Method::Parameter& own, const Type* type) {
               return !own.byReference && (own.type == type || !own.type->IsPrimitive());
           });
}
static String Name(const Ref<Object>& target, const Method& method) {
    return target.Object()->GetType().name + "." + std::string(method.name);
}

InvokableCall::InvokableCall(const Ref<Object>& target, const Method& theFunction,
                             std::span<const Type* const> argumentTypes, std::optional<Value> argument)
    : m_Target(target),
      m_Function(&theFunction),
      m_Argument(std::move(argument)) {
    if (!IsActionOf(theFunction, argumentTypes))
        throw ArgumentException(Name(target, theFunction) + " can't be called by an event: it returns something, or "
                                                            "takes another kind of number.");
}

void InvokableCall::Invoke(std::span<const Value> args) const {
    ScriptObject* target = m_Target.Record()->object;
    if (!target) return; // the target was destroyed in an earlier frame
    Value converted[kMostArguments];
    const size_t count = m_Function->parameters.size();
    assert(count <= kMostArguments && count <= (m_Argument ? 1 : args.size()));
    std::copy_n(m_Argument ? &*m_Argument : args.data(), count, converted);
    if (!m_Function->Invoke(target, {converted, count}))
        throw ArgumentException(Name(m_Target, *m_Function) + " doesn't take what its event gives it.");
}

} // namespace UlmarEngine::Events
