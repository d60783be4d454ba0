#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

class Component;
class Transform;
class Animation;
class AudioSource;
class Camera;
class Collider;
class Collider2D;
class Light;
class Renderer;
class Rigidbody;
class Rigidbody2D;

/// A message that finds no receiver is dropped without a report, whatever is asked here.
enum class SendMessageOptions { RequireReceiver, DontRequireReceiver };

/// An object of the scene. Its components define what it is and does.
class GameObject : public Object {
public:
    static void Describe(Description<GameObject>& type);

    /// Scripts make one with New<GameObject>("Lamp"). It has a Transform and stays until it is destroyed.
    GameObject() = default;
    explicit GameObject(const String& name);
    GameObject(const String& name, const Array<const Type*>& components);
    void MadeByScript(); ///< called by New: creates the engine's object unless the constructor has

    Ref<GameObject> gameObject() const { return const_cast<GameObject*>(this); }
    Ref<Transform> transform() const;
    Ref<Light> light() const;
    Ref<Renderer> renderer() const;
    int32_t layer() const; ///< 0 to 31
    void SetLayer(int32_t layer);
    void SetActive(bool active);
    bool activeSelf() const;
    bool activeInHierarchy() const; ///< true if this object and all its ancestors are active
    void SetIsStatic(bool) {}       ///< has a meaning only in editors

    /// Its Awake and OnEnable have run when this returns. Null when the component is refused; the log says why.
    Ref<Component> AddComponent(const Type* type);
    template <class T> Ref<T> AddComponent() { return Ref<T>(AddComponent(&TypeOf<T>())); }

    /// The first component of that type or a derived one. Camera and Animation are found by their exact type only.
    Ref<Component> GetComponent(const Type* type) const;
    /// Searches active objects: first this one, then its descendants, depth first.
    Ref<Component> GetComponentInChildren(const Type* type) const;
    /// Searches active objects: first this one, then its ancestors.
    Ref<Component> GetComponentInParent(const Type* type) const;
    template <class T> Ref<T> GetComponent() const { return Ref<T>(GetComponent(&TypeOf<T>())); }
    template <class T> Ref<T> GetComponentInChildren() const { return Ref<T>(GetComponentInChildren(&TypeOf<T>())); }
    template <class T> Ref<T> GetComponentInParent() const { return Ref<T>(GetComponentInParent(&TypeOf<T>())); }

    Array<Ref<Component>> GetComponentsInChildren(const Type* type, bool includeInactive = false) const {
        return GetComponentsInternal(type, true, includeInactive, false);
    }
    template <class T> Array<Ref<T>> GetComponents() const {
        Array<Ref<T>> found;
        GetComponents(found);
        return found;
    }
    template <class T> Array<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const {
        Array<Ref<T>> found;
        GetComponentsInChildren(includeInactive, found);
        return found;
    }
    // These fill the caller's list, so that repeated searches don't allocate.
    template <class T> void GetComponents(List<Ref<T>>& results) const {
        GetComponentsForListInternal(&TypeOf<T>(), false, true, false, results);
    }
    template <class T> void GetComponentsInChildren(bool includeInactive, List<Ref<T>>& results) const {
        GetComponentsForListInternal(&TypeOf<T>(), true, includeInactive, false, results);
    }
    template <class T> void GetComponentsInParent(bool includeInactive, List<Ref<T>>& results) const {
        GetComponentsForListInternal(&TypeOf<T>(), true, includeInactive, true, results);
    }
    /// Searches this object alone, with its descendants (recursive), or with its ancestors (recursive and reverse).
    Array<Ref<Component>> GetComponentsInternal(const Type* type, bool recursive, bool includeInactive,
                                                bool reverse) const {
        Array<Ref<Component>> found;
        GetComponentsForListInternal(type, recursive, includeInactive, reverse, found);
        return found;
    }
    template <class T> void GetComponentsForListInternal(const Type* type, bool recursive, bool includeInactive,
                                                         bool reverse, List<Ref<T>>& results) const {
        results.clear();
        FindComponents(type, recursive, includeInactive, reverse, &results, [](void* list, const AnyRef& component) {
            static_cast<List<Ref<T>>*>(list)->push_back(Ref<T>(component));
        });
    }

    /// Calls the method of that name, private or not, on the scripts of this game object that have one.
    void SendMessage(const String& name, SendMessageOptions options) const;
    void SendMessage(const String& name) const { SendMessage(name, Value()); }
    void SendMessage(const String& name, const Value& value,
                     SendMessageOptions options = SendMessageOptions::RequireReceiver) const;
    /// Sends to this object and all its descendants.
    void BroadcastMessage(const String& name, SendMessageOptions options) const;
    void BroadcastMessage(const String& name) const { BroadcastMessage(name, Value()); }
    void BroadcastMessage(const String& name, const Value& parameter,
                          SendMessageOptions options = SendMessageOptions::RequireReceiver) const;

    /// An active game object by its name, or by a path of names with "/" between them. "/Name" is a root.
    static Ref<GameObject> Find(const String& name);

private:
    void FindComponents(const Type* type, bool recursive, bool includeInactive, bool reverse, void* list,
                        void (*add)(void* list, const AnyRef& component)) const;
};

} // namespace UlmarEngine
