#pragma once
#include "Runtime/Objects/Object.h"

/// Where objects that are not in memory come from. The serialized files install themselves here.
class ObjectLoader {
public:
    virtual ~ObjectLoader() {
        if (installed == this) installed = nullptr;
    }
    virtual Object* Load(InstanceID id) = 0; // any thread; off the main thread the object stays out of the map for now
    virtual void Forget(InstanceID id) = 0;  // destroyed: it must not be loaded again
    static inline ObjectLoader* installed = nullptr;
};

/// Finds objects by instance ID; never loads. Only the main thread changes the map and runs destructors, both under
/// the map's lock. So it looks up freely, and another thread holds a Lock for as long as it uses what it found.
namespace InstanceIDMap {
Object* Find(InstanceID id);
struct Lock {
    Lock();
    ~Lock();
}; // may be nested
struct Unlock {
    Unlock();
    ~Unlock();
    int depth;
}; // opens all levels: for a destructor that waits for another thread
} // namespace InstanceIDMap

Object* FindOrLoadObject(InstanceID id); // on any thread

/// A reference that can be stored: it loads its object on first use. Null when the object is missing, destroyed or of
/// another class, whatever a damaged file says.
template <class T> class PPtr {
public:
    PPtr(const T* object = nullptr) : m_ID(object ? object->GetInstanceID() : 0) {}
    explicit PPtr(InstanceID id) : m_ID(id) {}
    T* Get() const { return m_ID ? DynamicCast<T>(FindOrLoadObject(m_ID)) : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
    InstanceID GetInstanceID() const { return m_ID; }
    void SetInstanceID(InstanceID id) { m_ID = id; }

private:
    InstanceID m_ID;
};

#include "Runtime/Objects/ImmediatePtr.h"
