#pragma once
#include "ScriptApi/Object/Object.h"
#include <optional>

namespace UlmarEngine::Events {

/// A method that was found by name, ready to be called.
class InvokableCall {
public:
    /// With an argument of its own it ignores those that it is called with. Throws ArgumentException when the method
    /// takes other numbers than these types, or returns something.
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
