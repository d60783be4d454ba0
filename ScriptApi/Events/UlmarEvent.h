#pragma once
#include "ScriptApi/Events/UlmarAction.h"
#include "ScriptApi/Events/UlmarEventBase.h"

namespace UlmarEngine::Events {

/// Tells its listeners that something happened: first those that the scene stores, then those that scripts added.
///     class Dial : public ScriptBehaviour {
///         class TurnedEvent : public UlmarEvent<float> { ... Describe ... }; // a class of its own, so that it is
///         stored Ref<TurnedEvent> onTurned = New<TurnedEvent>();
///     };
///     dial->onTurned->AddListener({this, &Lamp::SetBrightness});
/// A listener that comes or goes meanwhile does so from the next Invoke on. What a listener throws leaves Invoke.
template <class... T> class UlmarEvent : public UlmarEventBase {
public:
    static void Describe(Description<UlmarEvent>& type);

    void AddListener(const UlmarAction<T...>& call) { ///< one that is added twice is called twice
        if (call == nullptr) throw ArgumentNullException("An event needs a listener that can be called.");
        m_RuntimeCalls += call;
    }
    void RemoveListener(const UlmarAction<T...>& call) { ///< however often it was added
        if (call == nullptr) throw NullReferenceException("There is no listener to remove.");
        for (UlmarAction<T...> before; before != m_RuntimeCalls;) {
            before = m_RuntimeCalls;
            m_RuntimeCalls -= call;
        }
    }
    void Invoke(T... arguments) {
        const UlmarAction<T...> runtimeCalls = m_RuntimeCalls;
        if (const BoundCalls persistentCalls = GetPersistentCalls()) {
            const Value values[] = {Value(arguments)..., Value()};
            for (const InvokableCall& call : *persistentCalls) call.Invoke(values);
        }
        if (runtimeCalls != nullptr) runtimeCalls(std::move(arguments)...);
    }
    std::span<const Type* const> GetArgumentTypes() const override {
        static const Type* const types[] = {&TypeOf<T>()..., nullptr};
        return {types, sizeof...(T)};
    }

private:
    static_assert(sizeof...(T) <= InvokableCall::kMostArguments);
    UlmarAction<T...> m_RuntimeCalls;
};

std::string EventTypeName(std::span<const Type* const> argumentTypes); ///< as the runtime spells it

template <class... T> void UlmarEvent<T...>::Describe(Description<UlmarEvent>& type) {
    const Type* const types[] = {&TypeOf<T>()..., nullptr};
    type.template Class<UlmarEventBase>(EventTypeName({types, sizeof...(T)}).c_str(), Serializable());
}

} // namespace UlmarEngine::Events
