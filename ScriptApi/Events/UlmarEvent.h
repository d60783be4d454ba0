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
/// Listeners that are added or removed during Invoke take effect from the next Invoke on. An exception of a listener
/// leaves Invoke. A null listener is accepted, but from then on Invoke (when its turn comes) and RemoveListener throw
/// NullReferenceException.
template <class... T> class UlmarEvent : public UlmarEventBase {
public:
    static void Describe(Description<UlmarEvent>& type);

    void AddListener(const UlmarAction<T...>& call) { ///< a listener that is added twice is called twice
        m_HasNullListener |= call == nullptr;
        m_RuntimeCalls += call == nullptr ? UlmarAction<T...>([](T...) { ThrowNullListener(); }) : call;
    }
    void RemoveListener(const UlmarAction<T...>& call) { ///< removes the listener even if it was added several times
        if (call == nullptr || m_HasNullListener) ThrowNullListener();
        UlmarAction<T...> before;
        do {
            before = m_RuntimeCalls;
            m_RuntimeCalls -= call;
        } while (before != m_RuntimeCalls);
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

/// Such as "UlmarEngine.Events.UlmarEvent`1[System.Single]".
std::string EventTypeName(std::span<const Type* const> argumentTypes);

template <class... T> void UlmarEvent<T...>::Describe(Description<UlmarEvent>& type) {
    const Type* const types[] = {&TypeOf<T>()..., nullptr};
    type.template Class<UlmarEventBase>(EventTypeName({types, sizeof...(T)}).c_str(), Serializable());
}

} // namespace UlmarEngine::Events
