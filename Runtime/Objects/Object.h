#pragma once
#include "Runtime/Objects/ClassRegistry.h"

class StreamWriteTransfer;
class StreamReadTransfer;
class PointerRemapTransfer;
class TypeTreeBuildTransfer;

/// Why AwakeAfterLoad is called: bits, so that a class tests what it cares for.
enum AwakeMode : int {
    kAwakeFieldsWritten = 0,    // legacy animation wrote fields
    kAwakeFromFile = 1,         // read from a file on the main thread
    kAwakeFromFileThreaded = 3, // read on a loading thread: the bit of value 2 says AwakeAfterThreadedLoad has run
    kAwakeCreated = 4,          // made, cloned or copied at run time
    kAwakeActivated = 8,        // its game object became active, or it was added to an active one
    kAwakeAnimated = 16,        // generic animation wrote fields
};

/// Everything with an instance ID: assets, managers, game objects, components. An object's life:
///   1. Constructor; stored fields or ResetToDefaults; CheckConsistency; on a loading thread AwakeAfterThreadedLoad.
///      These steps touch the object alone, and no one else sees it yet.
///   2. On the main thread it enters the instance-ID map; AwakeAfterLoad.
///   3. DestroyObject: at once no one finds it any more. Its memory stays until the frame ends, so that whoever is
///      using it can finish; code that goes on after a message or a script call asks IsDestroyed first.
class Object {
public:
    static constexpr ClassID kClassID = 0;
    static constexpr const char* kClassName = "Object";
    static constexpr MemLabel kMemLabel = MemLabel::BaseObject; // a class may name another
    static void* operator new(size_t) = delete;                 // use CreateObject
    static void operator delete(void*) {}

    InstanceID GetInstanceID() const { return m_InstanceID; }
    ClassID GetClassID() const { return m_ClassID; }
    bool IsDestroyed() const { return m_IsDestroyed; }
    bool IsPersistent() const { return m_IsPersistent; } // it lives in a file
    unsigned GetHideFlags() const { return m_HideFlags; }
    virtual void SetHideFlags(unsigned flags) { m_HideFlags = flags; }
    virtual const char* GetName() const { return ""; }
    virtual void SetName(const char*) {}

    virtual void ResetToDefaults() {}
    virtual void CheckConsistency() {} // brings fields into their ranges
    virtual void AwakeAfterThreadedLoad() {}
    virtual void AwakeAfterLoad(AwakeMode) {}
    virtual void ReleaseMainThreadResources() {} // at once when destroyed: device objects and whatever is big

    template <class Kind> void Transfer(Kind&) {}
    virtual void TransferBinaryWrite(StreamWriteTransfer&) {}
    virtual void TransferBinaryRead(StreamReadTransfer&) {}
    virtual void TransferReferences(PointerRemapTransfer&) {}
    virtual void TransferTypeTree(TypeTreeBuildTransfer&) {}

protected:
    Object() = default;
    Object(const Object&) = delete;
    virtual ~Object() = default;

private:
    friend struct ObjectAccess; // creation, loading, destruction
    unsigned m_MemLabel : 13 = 0, m_IsDestroyed : 1 = 0, m_IsMarked : 1 = 0;
    unsigned m_HideFlags : 4 = 0, m_IsPersistent : 1 = 0, m_ClassID : 12 = 0;
    InstanceID m_InstanceID = 0;
};

/// First line of every engine class. It declares Transfer too, which the .cpp file defines (see Transfer.h).
#define ENGINE_CLASS(Self, Base, id)                                                                                   \
public:                                                                                                                \
    using Super = Base;                                                                                                \
    static constexpr ClassID kClassID = id;                                                                            \
    static constexpr const char* kClassName = #Self;                                                                   \
    template <class Kind> void Transfer(Kind& transfer);                                                               \
    void TransferBinaryWrite(StreamWriteTransfer& transfer) override;                                                  \
    void TransferBinaryRead(StreamReadTransfer& transfer) override;                                                    \
    void TransferReferences(PointerRemapTransfer& transfer) override;                                                  \
    void TransferTypeTree(TypeTreeBuildTransfer& transfer) override;                                                   \
                                                                                                                       \
private:

Object* CreateObjectAsleep(ClassID id); // to be filled and then woken with kAwakeCreated; null for an unknown class
template <class T> T* CreateObjectAsleep() { return static_cast<T*>(CreateObjectAsleep(T::kClassID)); }
template <class T> T* CreateObject() { // ready for use
    T* object = CreateObjectAsleep<T>();
    object->AwakeAfterLoad(kAwakeCreated);
    return object;
}
void DestroyObject(Object* object); // a game object with its components and children; null is ignored
void FreeDestroyedObjects();        // the player loop, between frames

template <class T> T* DynamicCast(Object* object) {
    if (!object || !ClassRegistry::IsDerivedFrom(object->GetClassID(), T::kClassID)) return nullptr;
    return static_cast<T*>(object);
}
