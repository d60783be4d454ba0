#pragma once
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/PPtr.h"
#include <utility>

/// Owns a mesh, material or texture. It reads as null if the object was destroyed elsewhere, as happens when the engine
/// ends. Main thread only.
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
