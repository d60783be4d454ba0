#pragma once
#include "ScriptApi/Object/Object.h"
#include <optional>

namespace UlmarEngine::Events {

/// A method that was found by name, ready to be called.
class InvokableCall {
public:
    /// A stored argument replaces those that the event passes. Throws ArgumentException if the method returns a value,
    /// or takes another kind of number than argumentTypes has.
    InvokableCall(const Ref<Object>& target, const Method& theFunction, std::span<const Type* const> argumentTypes,
                  std::optional<Value> argument);
    void Invoke(std::span<const Value> args) const;

    static constexpr size_t kMostArguments = 4;

private:
    Ref<Object> m_Target;
    const Method* m_Function;
    std::optional<Value> m_Argument;
};

} // namespace UlmarEngine::Events
