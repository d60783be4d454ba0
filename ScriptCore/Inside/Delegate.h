#pragma once
#include "ScriptCore/Delegate.h"

namespace Script {
namespace Inside {

/// Holds a function or lambda, so that every call of a delegate has an object.
template <class F> struct FunctionObject : ScriptObject {
    explicit FunctionObject(F function) : function(std::move(function)) {}
    bool Equals(const ScriptObject* other) const override {
        if constexpr (std::is_pointer_v<F>)
            if (auto* same = dynamic_cast<const FunctionObject*>(other)) return function == same->function;
        return this == other;
    }
    F function;
};

template <class S, class R, class... A> R RunMethod(const DelegateCall& call, A... arguments) {
    return (call.object.Record()->object->*std::bit_cast<S ScriptObject::*>(call.method))(
        std::forward<A>(arguments)...);
}
template <class F, class R, class... A> R RunFunction(const DelegateCall& call, A... arguments) {
    return static_cast<FunctionObject<F>*>(call.object.Record()->object)->function(std::forward<A>(arguments)...);
}
template <class R, class... A> R RunDescribed(const DelegateCall& call, A... arguments) {
    void* addresses[] = {const_cast<void*>(static_cast<const void*>(&arguments))..., nullptr};
    call.described->call(*call.described, call.object.Record()->object, addresses, nullptr);
}
template <class R, class... A> auto AnyRun(R (*run)(const DelegateCall&, A...)) {
    return reinterpret_cast<void (*)()>(run);
}

} // namespace Inside

template <class R, class... A> template <class T, class S, class C> Delegate<R(A...)>::Delegate(T* object, S C::*method)
    : AnyDelegate(Inside::DelegateCall{object, std::bit_cast<AnyMethod>(static_cast<S ScriptObject::*>(method)),
                                       Inside::AnyRun(&Inside::RunMethod<S, R, A...>), nullptr}) {}

template <class R, class... A> template <Inside::Callable<R, A...> F> Delegate<R(A...)>::Delegate(F function)
    : AnyDelegate(Inside::DelegateCall{New<Inside::FunctionObject<F>>(std::move(function)), nullptr,
                                       Inside::AnyRun(&Inside::RunFunction<F, R, A...>), nullptr}) {}

template <class R, class... A> Delegate<R(A...)> Delegate<R(A...)>::Bind(const AnyRef& object, const Method& method) {
    if (*method.signature == typeid(R(A...)))
        return Delegate(
            Inside::DelegateCall{object, method.method, Inside::AnyRun(&Inside::RunMethod<R(A...), R, A...>), &method});
    if constexpr (std::is_void_v<R>) // "const String&" takes a String, too
        if (HasParameters(method, {&TypeOf<std::decay_t<A>>()...}))
            return Delegate(
                Inside::DelegateCall{object, method.method, Inside::AnyRun(&Inside::RunDescribed<R, A...>), &method});
    return {};
}

template <class R, class... A> R Delegate<R(A...)>::operator()(A... arguments) const {
    const Delegate running = *this; // the functions may change this delegate
    auto run = [&](const Inside::DelegateCall& call) -> R {
        return reinterpret_cast<R (*)(const Inside::DelegateCall&, A...)>(call.run)(call, arguments...);
    };
    if constexpr (std::is_void_v<R>) {
        for (const Inside::DelegateCall& call : running.GetCalls())
            if (call.object.Record()->object) run(call);
    } else {
        R result{};
        for (const Inside::DelegateCall& call : running.GetCalls())
            if (call.object.Record()->object) result = run(call);
        return result;
    }
}

} // namespace Script
