#pragma once
#include <atomic>
#include <concepts>
#include <cstdint>
#include <utility>
#include <vector>

#include "ScriptCore/Inside/CachedCast.h"

namespace Script {

class ScriptObject;
class String;
struct CoroutineRun;
struct Type;

/// Shared by all references to one object. It outlives the object, so that no reference dangles.
struct ObjectRecord {
    ScriptObject* object; ///< null once its memory is gone
    int32_t instanceID = 0;
    bool alive = true;               ///< false from the moment the engine destroys its half
    bool counted = false;            ///< made by New: the last reference deletes the object
    bool pending = false;            ///< read from a file: only the ID is known until the object is used
    const Type* type = nullptr;      ///< for a pending record: the class that the reference expects
    CoroutineRun* methods = nullptr; ///< the first of the coroutines that are its methods

    explicit ObjectRecord(ScriptObject* object) : object(object) {}
    void AddReference() {
        if (isScriptThread && m_IsBiased) [[likely]]
            ++m_ScriptThreadReferences;
        else
            m_References.fetch_add(1, std::memory_order_relaxed);
    }
    void Release() {
        if (isScriptThread && m_IsBiased) [[likely]]
            --m_ScriptThreadReferences;
        else
            ReleaseAtomically();
    }
    int32_t CountReferences() const; ///< without the object's own; script thread only
    /// Ends the object's coroutines, except those that the engine runs or that are in a step. Returns false if any are
    /// left: these still use the object's memory.
    bool EndMethods();

    // For the engine.
    /// Biased reference counting: while the engine owns the object, the count can't reach zero, and the script thread
    /// keeps its share of the count without atomic instructions. The shares are merged when the object is deleted.
    void BeginEngineOwnership();
    void MakePending(const Type& expected);
    /// The instance ID of every pending record, once for each reference to it.
    static std::vector<int32_t> GetPendingReferences();
    static inline ScriptObject* (*find)(int32_t instanceID) = nullptr; ///< finds an object by its ID, or loads it
    static inline constinit thread_local bool isScriptThread = false;

private:
    friend class ScriptObject;
    void ReleaseAtomically();
    void EndEngineOwnership();

    std::atomic<int32_t> m_References = 1; ///< including one that the object itself holds
    int32_t m_ScriptThreadReferences = 0;
    uint32_t m_PendingIndex = 0;
    bool m_IsBiased = false;
};

/// The root of every script class, and always the first base: interfaces follow it. The engine owns components and
/// assets; New makes all other objects.
class ScriptObject {
public:
    ScriptObject() = default;
    ScriptObject(const ScriptObject&) {} // a copy gets a record of its own
    ScriptObject& operator=(const ScriptObject&) { return *this; }
    virtual ~ScriptObject();

    virtual bool Equals(const ScriptObject* other) const { return this == other; }
    virtual int32_t GetHashCode() const;
    virtual String ToString() const;
    const Type& GetType() const; ///< the dynamic type
    ObjectRecord& Record() const { return m_Record ? *m_Record : MakeRecord(); }

private:
    ObjectRecord& MakeRecord() const;
    mutable ObjectRecord* m_Record = nullptr;
};

/// A reference to an object of any class, which can be kept and compared. It equals null as soon as the object is
/// destroyed.
class AnyRef {
public:
    AnyRef() = default;
    AnyRef(const ScriptObject* object) : AnyRef(object ? &object->Record() : nullptr) {}
    explicit AnyRef(ObjectRecord* record) : m_Record(record) {
        if (record) record->AddReference();
    }
    AnyRef(const AnyRef& other) : AnyRef(other.m_Record) {}
    AnyRef(AnyRef&& other) noexcept : m_Record(std::exchange(other.m_Record, nullptr)) {}
    AnyRef(int32_t instanceID, const Type& type); ///< a pending reference: looks the object up on first use
    AnyRef& operator=(AnyRef other) noexcept {
        std::swap(m_Record, other.m_Record);
        return *this;
    }
    ~AnyRef() {
        if (m_Record) m_Record->Release();
    }

    explicit operator bool() const { return m_Record && (m_Record->alive || (m_Record->pending && Find())); }
    friend bool operator==(const AnyRef& a, const AnyRef& b) {
        return a.m_Record == b.m_Record || (a ? b && a.m_Record == b.m_Record : !b);
    }
    friend bool operator==(const AnyRef& a, std::nullptr_t) { return !a; }
    ObjectRecord* Record() const { ///< identifies the object even after its destruction
        if (m_Record && m_Record->pending) Find();
        return m_Record;
    }
    ScriptObject* Object() const { return m_Record && m_Record->object ? m_Record->object : FindOrThrow(); }
    int32_t GetStoredID() const { return m_Record ? m_Record->instanceID : 0; } ///< without a lookup
    bool IsPending() const { return m_Record && m_Record->pending; }

private:
    bool Find() const;
    ScriptObject* FindOrThrow() const;
    mutable ObjectRecord* m_Record = nullptr; ///< a pending record is replaced by the object's own once it is found
};

/// A reference to a script object. A destroyed one can be called until the frame ends; after that -> throws
/// NullReferenceException, as it does for null. T may be an interface.
template <class T> class Ref : public AnyRef {
public:
    using Class = T;
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : AnyRef(object) {}
    template <std::derived_from<T> U> Ref(const Ref<U>& other) : AnyRef(other) {}
    explicit Ref(const AnyRef& other) : AnyRef(other) {} ///< unchecked: the object must be a T
    explicit Ref(AnyRef&& other) : AnyRef(std::move(other)) {}

    T* operator->() const {
        if constexpr (std::derived_from<T, ScriptObject>)
            return static_cast<T*>(Object());
        else
            return Inside::CachedCast<T>(Object());
    }
    T& operator*() const { return *operator->(); }
    /// The same object as a U; null when it is of another class.
    template <class U> Ref<U> As() const {
        return Record() && Inside::CachedCast<U>(Record()->object) ? Ref<U>(AnyRef(*this)) : nullptr;
    }
};

/// Makes a plain script object, which lives as long as it is referenced. Objects that refer to each other in a circle
/// are never freed.
template <class T, class... Arguments> Ref<T> New(Arguments&&... arguments) {
    Ref<T> made = new T(std::forward<Arguments>(arguments)...);
    if constexpr (requires { made->MadeByScript(); })
        made->MadeByScript(); // the engine's classes: their native halves may own them
    else
        made.Record()->counted = true;
    return made;
}

} // namespace Script
