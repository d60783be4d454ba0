#pragma once
#include "ScriptCore/Delegate.h"

namespace Script {

template <class R, class... A> struct Delegate<R(A...)>::Call {
    AnyRef object;
    AnyMethod method = nullptr;
    std::shared_ptr<const std::function<R(A...)>> function;

    R operator()(A... arguments) const {
        if (function) return (*function)(arguments...);
        if (!object.Record()->object) return R();
        return (object.Object()->*std::bit_cast<R (ScriptObject::*)(A...)>(method))(arguments...);
    }
    bool operator==(const Call& other) const {
        if (function == other.function) return object.Record() == other.object.Record() && method == other.method;
        if (!function || !other.function) return false;
        auto *plain = function->template target<R (*)(A...)>(),
             *otherPlain = other.function->template target<R (*)(A...)>();
        return plain && otherPlain && *plain == *otherPlain;
    }
};

template <class R, class... A> void Delegate<R(A...)>::Set(std::vector<Call> calls) {
    m_Calls = calls.empty() ? nullptr : std::make_shared<const std::vector<Call>>(std::move(calls));
}
template <class R, class... A> template <class T, class M>
    requires std::is_member_function_pointer_v<M> Delegate<R(A...)>::Delegate(T* object, M method) {
        Set({Call{object, std::bit_cast<AnyMethod>(static_cast<R (ScriptObject::*)(A...)>(method)), nullptr}});
    }
template <class R, class... A> template <class F>
    requires std::is_invocable_r_v<R, F, A...> Delegate<R(A...)>::Delegate(F function) {
        Set({Call{{}, nullptr, std::make_shared<const std::function<R(A...)>>(std::move(function))}});
    }
template <class R, class... A> Delegate<R(A...)> Delegate<R(A...)>::Bind(const AnyRef& object, const Method& method) {
    Delegate made;
    if (*method.signature == typeid(R(A...))) made.Set({Call{object, method.method, nullptr}});
    return made;
}
template <class R, class... A> R Delegate<R(A...)>::operator()(A... arguments) const {
    if (!m_Calls) AnyRef().Object();
    auto calls = m_Calls;
    for (size_t i = 0; i + 1 < calls->size(); ++i) (*calls)[i](arguments...);
    return calls->back()(arguments...);
}
template <class R, class... A> Delegate<R(A...)>& Delegate<R(A...)>::operator+=(const Delegate& other) {
    if (!m_Calls) return *this = other;
    auto both = *m_Calls;
    if (other.m_Calls) both.insert(both.end(), other.m_Calls->begin(), other.m_Calls->end());
    Set(std::move(both));
    return *this;
}
template <class R, class... A> Delegate<R(A...)>& Delegate<R(A...)>::operator-=(const Delegate& other) {
    if (!m_Calls || !other.m_Calls) return *this;
    auto rest = *m_Calls;
    auto from = std::find_end(rest.begin(), rest.end(), other.m_Calls->begin(), other.m_Calls->end());
    if (from != rest.end()) rest.erase(from, from + ptrdiff_t(other.m_Calls->size()));
    Set(std::move(rest));
    return *this;
}
template <class R, class... A> bool Delegate<R(A...)>::operator==(const Delegate& other) const {
    return m_Calls && other.m_Calls ? *m_Calls == *other.m_Calls : m_Calls == other.m_Calls;
}
template <class R, class... A> const Method* Delegate<R(A...)>::GetMethod() const {
    auto* record = Target().Record();
    return record && record->object ? record->object->GetType().FindMethod(m_Calls->back().method) : nullptr;
}

} // namespace Script
