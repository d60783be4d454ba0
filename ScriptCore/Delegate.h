#pragma once
#include <functional>

#include "ScriptCore/Type.h"

namespace Script {

template <class S> class Delegate;

/// Calls methods, functions and lambdas in the order they were added, and returns what the last one returned.
/// A change made while it runs shows in the next call; a method whose object is gone is passed over.
/// Methods are equal by object and name, functions by address; a lambda equals only its own copies.
template <class R, class... A> class Delegate<R(A...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}
    template <class T, class M>
        requires std::is_member_function_pointer_v<M> Delegate(T* object, M method);
    template <class F>
        requires std::is_invocable_r_v<R, F, A...> Delegate(F function);
    /// The method found by name; null when its signature is another.
    static Delegate Bind(const AnyRef& object, const Method& method);

    R operator()(A... arguments) const; ///< throws NullReferenceException when there is nothing to call
    Delegate& operator+=(const Delegate& other);
    Delegate& operator-=(const Delegate& other); ///< the last that is equal

    bool operator==(const Delegate& other) const;
    bool operator==(std::nullptr_t) const { return !m_Calls; }
    AnyRef Target() const { return m_Calls ? m_Calls->back().object : AnyRef(); }
    const Method* GetMethod() const; ///< null for functions and for methods that are not described

private:
    struct Call;
    void Set(std::vector<Call> calls);
    std::shared_ptr<const std::vector<Call>> m_Calls;
};

} // namespace Script
#include "ScriptCore/Inside/Delegate.h"
