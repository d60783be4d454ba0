#pragma once
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine {

/// Everything that is attached to a game object. Members that ask the game object throw UlmarException when the
/// component has none.
class Component : public Object {
public:
    static void Describe(Description<Component>& type);

    Ref<Transform> transform() const;
    Ref<GameObject> gameObject() const; ///< null if the component isn't attached
    String tag() const;
    void SetTag(const String& tag);

    // The first of its kind on the game object, or null.
    Ref<Rigidbody> rigidbody() const;
    Ref<Rigidbody2D> rigidbody2D() const;
    Ref<Camera> camera() const;
    Ref<Light> light() const;
    Ref<Animation> animation() const;
    Ref<Renderer> renderer() const;
    Ref<AudioSource> audio() const;
    Ref<Collider> collider() const;
    Ref<Collider2D> collider2D() const;

    /// These do the same as the methods of GameObject.
    Ref<Component> GetComponent(const Type* type) const;
    Ref<Component> GetComponentInChildren(const Type* type) const;
    Ref<Component> GetComponentInParent(const Type* type) const;
    Array<Ref<Component>> GetComponentsWithCorrectReturnType(const Type* type) const;
    void GetComponents(const Type* type, List<Ref<Component>>& results) const;
    template <class T> Ref<T> GetComponent() const { return Ref<T>(GetComponent(&TypeOf<T>())); }
    template <class T> Ref<T> GetComponentInChildren() const { return Ref<T>(GetComponentInChildren(&TypeOf<T>())); }
    template <class T> Ref<T> GetComponentInParent() const { return Ref<T>(GetComponentInParent(&TypeOf<T>())); }
    template <class T> Array<Ref<T>> GetComponents() const { return Owner()->template GetComponents<T>(); }
    template <class T> void GetComponents(List<Ref<T>>& results) const { Owner()->GetComponents(results); }
    template <class T> Array<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const {
        return gameObject()->template GetComponentsInChildren<T>(includeInactive);
    }
    template <class T> void GetComponentsInChildren(List<Ref<T>>& results) const {
        gameObject()->GetComponentsInChildren(false, results);
    }
    template <class T> void GetComponentsInChildren(bool includeInactive, List<Ref<T>>& results) const {
        gameObject()->GetComponentsInChildren(includeInactive, results);
    }

    void BroadcastMessage(const String& name, SendMessageOptions options) const;
    void BroadcastMessage(const String& name) const { BroadcastMessage(name, Value()); }
    void BroadcastMessage(const String& name, const Value& parameter,
                          SendMessageOptions options = SendMessageOptions::RequireReceiver) const;

private:
    Ref<GameObject> Owner() const; ///< throws UlmarException if there is none
};

} // namespace UlmarEngine
