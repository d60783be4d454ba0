#pragma once
#include "ScriptApi/Events/UlmarAction.h"
#include "ScriptApi/Events/UlmarEventBase.h"

namespace UlmarEngine::Events {

/// Tells its listeners that something happened: first those that the scene stores, then those that scripts added.
///     class Dial : public ScriptBehaviour {
///         class TurnedEvent : public UlmarEvent<float> { ... Describe ... }; // stored under a name of its own
///         Ref<TurnedEvent> onTurned = New<TurnedEvent>();
///     };
///     dial->onTurned->AddListener({this, &Lamp::SetBrightness});
/// A listener that comes or goes meanwhile does so from the next Invoke on. What a listener throws leaves Invoke.
/// A null one is taken, but from then on Invoke (when its turn comes) and RemoveListener throw NullReferenceException.
template <class... T> class UlmarEvent : public UlmarEventBase {
public:
    static void Describe(Description<UlmarEvent>& type);

    void AddListener(const UlmarAction<T...>& call) { ///< one that is added twice is called twice
        m_HasNullListener |= call == nullptr;
        m_RuntimeCalls += call == nullptr ? UlmarAction<T...>([](T...) { ThrowNullListener(); }) : call;
    }
    void RemoveListener(const UlmarAction<T...>& call) { ///< however often it was added
        if (call == nullptr || m_HasNullListener) ThrowNullListener();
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
    bool m_HasNullListener = false;
};

std::string EventTypeName(std::span<const Type* const> argumentTypes); ///< as the runtime spells it

template <class... T> void UlmarEvent<T...>::Describe(Description<UlmarEvent>& type) {
    const Type* const types[] = {&TypeOf<T>()..., nullptr};
    type.template Class<UlmarEventBase>(EventTypeName({types, sizeof...(T)}).c_str(), Serializable());
}

} // namespace UlmarEngine::Events
