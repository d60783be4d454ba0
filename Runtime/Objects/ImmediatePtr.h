#pragma once
// Included by PPtr.h.
#include "Runtime/Core/MetaFlags.h"
#include <array>
#include <string>

/// A link between objects that are destroyed together: a game object and its components, a transform and its children.
/// After reading it holds an instance ID, with the lowest bit set; the first use turns that into a plain pointer.
template <class T> class ImmediatePtr {
public:
    ImmediatePtr(T* object = nullptr) : m_Bits(reinterpret_cast<intptr_t>(object)) {}
    T* Get() const {
        if (m_Bits & 1) [[unlikely]]
            m_Bits = reinterpret_cast<intptr_t>(PPtr<T>(InstanceID(m_Bits >> 1)).Deref());
        return reinterpret_cast<T*>(m_Bits);
    }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
    InstanceID GetInstanceID() const {
        return m_Bits & 1 ? InstanceID(m_Bits >> 1) : m_Bits ? Get()->GetInstanceID() : 0;
    }
    void SetInstanceID(InstanceID id) { m_Bits = id ? intptr_t(id) * 2 + 1 : 0; }

private:
    mutable intptr_t m_Bits;
};

// How references are stored.
template <class V> struct StoredForm;
template <class T> struct ReferenceTypeName {
    static constexpr auto kText = [] {
        std::array<char, std::char_traits<char>::length(T::kClassName) + 7> text{'P', 'P', 't', 'r', '<'};
        size_t n = 5;
        for (const char* c = T::kClassName; *c; ++c) text[n++] = *c;
        text[n] = '>';
        return text;
    }();
};
template <class T> struct StoredForm<PPtr<T>> {
    static constexpr const char* kTypeName = ReferenceTypeName<T>::kText.data();
    template <class Kind> static void Transfer(auto& value, Kind& kind) {
        InstanceID id = Kind::kIsReading ? 0 : value.GetInstanceID();
        if (kind.TransferReference(id)) value.SetInstanceID(id);
    }
};
template <class T> struct StoredForm<ImmediatePtr<T>> : StoredForm<PPtr<T>> {
    template <class Kind> static void Transfer(ImmediatePtr<T>& value, Kind& kind) {
        kind.AddMetaFlags(kIsLink);
        StoredForm<PPtr<T>>::Transfer(value, kind);
    }
};
