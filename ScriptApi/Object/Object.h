#pragma once
#include "ScriptApi/Math/Quaternion.h"
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

/// Where an object doesn't appear.
enum class HideFlags {
    HideInHierarchy = 1,
    HideInInspector = 2,
    DontSave = 4, ///< FindObjectsOfType passes over it, and it stays when a level is loaded
    NotEditable = 8,
    HideAndDontSave = HideInHierarchy | DontSave | NotEditable
};

/// Base of everything that also exists in the engine: game objects, components, assets. The engine owns it. A destroyed
/// object equals null, and members that need the engine throw NullReferenceException.
class Object : public ScriptObject {
public:
    static void Describe(Description<Object>& type);

    int32_t GetInstanceID() const { return Record().instanceID; }
    int32_t GetHashCode() const override { return GetInstanceID(); }
    bool Equals(const ScriptObject* other) const override;
    String ToString() const override; ///< "name (type)"
    String name() const;
    void SetName(const String& name);
    HideFlags hideFlags() const;
    void SetHideFlags(HideFlags flags);

    /// A copy with everything below it; references inside the hierarchy point to the copies.
    template <class T> static Ref<T> Instantiate(const Ref<T>& source) { return Ref<T>(InstantiateObject(source)); }
    template <class T>
    static Ref<T> Instantiate(const Ref<T>& source, const Vector3& position, const Quaternion& rotation) {
        return Ref<T>(InstantiateObject(source, position, rotation));
    }
    /// Disables the object's scripts at once and destroys it before the frame ends, or after the delay in seconds.
    static void Destroy(const Ref<Object>& object, float delay = 0);
    static void DestroyImmediate(const Ref<Object>& object, bool allowDestroyingAssets = false);
    static void DontDestroyOnLoad(const Ref<Object>& target);

    /// Active objects only, and no assets.
    static Array<Ref<Object>> FindObjectsOfType(const Type* type);
    static Ref<Object> FindObjectOfType(const Type* type);
    template <class T> static Ref<T> FindObjectOfType() { return Ref<T>(FindObjectOfType(&TypeOf<T>())); }

    static bool CompareBaseObjects(const Ref<Object>& left, const Ref<Object>& right) { return left == right; }
    void MadeByScript(); ///< called by New: an object that the engine doesn't know equals null

    void* m_CachedPtr = nullptr; ///< the engine object while it lives, for Runtime/Scripting alone

private:
    static Ref<Object> InstantiateObject(const Ref<Object>& source);
    static Ref<Object> InstantiateObject(const Ref<Object>& source, const Vector3& position,
                                         const Quaternion& rotation);
};

} // namespace UlmarEngine
