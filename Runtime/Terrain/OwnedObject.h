#pragma once
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/PPtr.h"
#include <utility>

/// A mesh, material or texture that is destroyed with its holder. It reads as null when somebody else destroyed it
/// first, as the engine does when it ends. Main thread only.
template <class T> class OwnedObject {
public:
    OwnedObject() = default;
    OwnedObject(OwnedObject&& other) noexcept : m_ID(std::exchange(other.m_ID, 0)) {}
    ~OwnedObject() { Reset(); }

    T* Get() const { return PPtr<T>(m_ID); }
    PPtr<T> GetPPtr() const { return PPtr<T>(m_ID); }

    void Reset() {
        if (Object* object = PPtr<Object>(std::exchange(m_ID, 0))) DeleteSingleObject(object);
    }
    void Reset(T* object) {
        Reset();
        m_ID = PPtr<T>(object).GetInstanceID();
    }

private:
    InstanceID m_ID = 0;
};
