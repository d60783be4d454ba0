#pragma once
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/Loading/ObjectLoader.h"
#include "Runtime/Objects/Object.h"

/// Finds the object, or loads it, on any thread. Null for 0, a destroyed object, or one that no file has.
Object* PPtrToObject(InstanceID id);
Object* LoadPersistentObject(InstanceID id); // for callers that found nothing in the map
bool CanResolveInstanceID(InstanceID id);    // true if it is loaded, or could be

/// A reference that can be stored: it loads its object on first use. Null when the object is missing, destroyed or of
/// another class, whatever a damaged file says.
template <class T> class PPtr {
public:
    PPtr(const T* object = nullptr) : m_ID(object ? object->GetInstanceID() : 0) {}
    explicit PPtr(InstanceID id) : m_ID(id) {}
    T* Deref() const { return m_ID ? DynamicCast<T>(PPtrToObject(m_ID)) : nullptr; }
    operator T*() const { return Deref(); }
    T* operator->() const { return Deref(); }
    InstanceID GetInstanceID() const { return m_ID; }
    void SetInstanceID(InstanceID id) { m_ID = id; }

private:
    InstanceID m_ID;
};

#include "Runtime/Objects/ImmediatePtr.h"
