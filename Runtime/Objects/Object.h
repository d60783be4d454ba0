#pragma once
#include "Runtime/Objects/ClassRegistry.h"

class StreamWriteTransfer;
class StreamReadTransfer;
class PointerRemapTransfer;
class TypeTreeBuildTransfer;
namespace Script {
class ScriptObject;
}

/// Why AwakeAfterLoad is called: bits, so that a class tests what it cares for.
enum AwakeMode : int {
    kAwakeFieldsWritten = 0,      // legacy animation wrote fields
    kAwakeFromFile = 1,           // read from a file
    kAwakeThreadedPartHasRun = 2, // AwakeAfterThreadedLoad was called before
    kAwakeFromFileThreaded = 3,   // read from a file on a loading thread
    kAwakeCreated = 4,            // made, cloned or copied at run time
    kAwakeActivated = 8,          // its game object became active, or it was added to an active one
    kAwakeAnimated = 16,          // generic animation wrote fields
};

enum HideFlags : unsigned {
    kHideInHierarchy = 1,
    kHideInInspector = 2,
    kDontSave = 4, // it also survives the loading of a level and the unloading of unused assets
    kNotEditable = 8,
    kHideAndDontSave = 13 // what the engine makes for itself
};

enum class ObjectEvent : int { BecameVisible = 0, BecameInvisible = 1, WillBeDestroyed = 2, LostBindings = 3 };

/// Everything with an instance ID: assets, managers, game objects, components. An object's life:
///   1. Constructor; stored fields or ResetToDefaults; CheckConsistency; on a loading thread AwakeAfterThreadedLoad.
///      These steps use the object alone, and other code can't find it yet.
///   2. On the main thread it enters the instance-ID map; AwakeAfterLoad.
///   3. DestroyObjectChecked: it leaves the map at once. Its memory stays until the frame ends, for code that is using
///      it; code that goes on after a message or a script call asks IsDestroyed first.
class Object {
public:
    static constexpr ClassID kClassID = 0;
    static constexpr const char* kClassName = "Object";
    static constexpr MemLabel kMemLabel = MemLabel::BaseObject; // a class may name another
    static void* operator new(size_t) = delete;                 // use CreateObject
    static void operator delete(void*) {}

    InstanceID GetInstanceID() const { return m_InstanceID; }
    ClassID GetClassID() const { return m_ClassID; }
    const char* GetClassName() const { return ClassRegistry::ClassIDToName(m_ClassID); }
    bool IsDestroyed() const { return m_IsDestroyed; }

    bool IsPersistent() const { return m_IsPersistent; } // true for an asset, which is stored in a file
    void MarkPersistent(bool persistent) { m_IsPersistent = persistent; }

    /// A scratch bit for walks over objects on the main thread. Each walk finds it clear and leaves it clear.
    bool IsMarked() const { return m_IsMarked; }
    void SetMarked(bool marked) { m_IsMarked = marked; }

    HideFlags GetHideFlags() const { return HideFlags(m_HideFlags); }
    /// A game object also sets its components' flags. A file reader calls Object::SetHideFlags itself, since components
    /// may be missing at that time.
    virtual void SetHideFlags(unsigned flags) { m_HideFlags = flags & 15; }

    virtual const char* GetName() const { return ""; }
    virtual void SetName(const char*) {}

    virtual void ResetToDefaults() {}
    virtual void ResetFromContext() {} // after a component was added: fits it to its game object
    virtual void CheckConsistency() {} // brings fields into their ranges
    virtual void AwakeAfterThreadedLoad() {}
    virtual void AwakeAfterLoad(AwakeMode) {}
    virtual void ReleaseMainThreadResources() {}            // on destruction: frees device objects and big buffers
    virtual size_t GetExtraMemoryUsed() const { return 0; } // in bytes, beyond the object itself

    /// False for an index such as the resource manager: assets that only it refers to may be unloaded.
    virtual bool KeepsAssetsLoaded() const { return true; }
    /// True when two objects of this class may be stored differently, as script components are.
    virtual bool HasInstanceDependentLayout(const Object&) const { return false; }

    template <class Kind> void Transfer(Kind&) {}
    virtual void TransferBinaryWrite(StreamWriteTransfer&) {}
    virtual void TransferBinaryRead(StreamReadTransfer&) {}
    virtual void TransferReferences(PointerRemapTransfer&) {}
    virtual void TransferTypeTree(TypeTreeBuildTransfer&) {}

    /// Listeners hear what happens to this one object, and may come and go while they are told. The same function and
    /// data may be added more than once; removing takes away one.
    using EventListener = void (*)(void* userData, Object& object, ObjectEvent event);
    void AddEventListener(EventListener listener, void* userData);
    void RemoveEventListener(EventListener listener, void* userData);
    bool HasEventListener(EventListener listener, void* userData) const;
    void InvokeEventListeners(ObjectEvent event) {
        if (m_EventListeners) TellEventListeners(event);
    }

    /// The half that scripts see: null until a script asks for it. Runtime/Scripting makes, counts and sets it.
    Script::ScriptObject* GetScriptingObject() const { return m_ScriptingObject; }
    void SetScriptingObject(Script::ScriptObject* object) { m_ScriptingObject = object; }

protected:
    Object() = default;
    Object(const Object&) = delete;
    virtual ~Object();

private:
    friend struct ObjectAccess; // creation, loading, destruction
    struct EventListeners;
    void TellEventListeners(ObjectEvent event);

    unsigned m_MemLabel : 13 = 0, m_IsDestroyed : 1 = 0, m_IsMarked : 1 = 0;
    unsigned m_HideFlags : 4 = 0, m_IsPersistent : 1 = 0, m_ClassID : 12 = 0;
    InstanceID m_InstanceID = 0;
    EventListeners* m_EventListeners = nullptr;
    Script::ScriptObject* m_ScriptingObject = nullptr;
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

Object* CreateObjectAsleep(ClassID id); // the caller sets fields, then calls AwakeAfterLoad(kAwakeCreated)
template <class T> T* CreateObjectAsleep() { return static_cast<T*>(CreateObjectAsleep(T::kClassID)); }
template <class T> T* CreateObject() { // returns it awake
    T* object = CreateObjectAsleep<T>();
    object->AwakeAfterLoad(kAwakeCreated);
    return object;
}

template <class T> T* DynamicCast(Object* object) {
    if (!object || !ClassRegistry::IsDerivedFrom(object->GetClassID(), T::kClassID)) return nullptr;
    return static_cast<T*>(object);
}
