#pragma once
#include "ScriptCore/Inside/AnyDelegate.h"

namespace Script {

template <class S> class Delegate;

/// Calls methods, functions and lambdas in the order they were added, and returns what the last one returned.
/// A change made while it runs shows in the next call; a method whose object is gone is passed over.
/// Methods are equal by object and name, functions by address; a lambda equals only its own copies.
template <class R, class... A> class Delegate<R(A...)> : public Inside::AnyDelegate {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}
    template <class T, class S, class C> Delegate(T* object, S C::*method);
    template <Inside::Callable<R, A...> F> Delegate(F function);
    /// For a method that was found by name. Returns null when its result or parameters are others.
    static Delegate Bind(const AnyRef& object, const Method& method);

    R operator()(A... arguments) const; ///< throws NullReferenceException when there is nothing to call
    Delegate& operator+=(const Delegate& other) {
        Add(other);
        return *this;
    }
    Delegate& operator-=(const Delegate& other) { ///< only the last occurrence
        Remove(other);
        return *this;
    }
    bool operator==(const Delegate& other) const { return Equals(other); }
    bool operator==(std::nullptr_t) const { return !m_Calls; }

    // These describe the call that was added last.
    using AnyDelegate::GetMethod; ///< null for functions and for methods that are not described
    using AnyDelegate::Target;    ///< null for functions

private:
    explicit Delegate(Inside::DelegateCall call) : AnyDelegate(std::move(call)) {}
};

} // namespace Script
#include "ScriptCore/Inside/Delegate.h"
