/*
 * Gives a component access to its game object and to the other components there. Simple lookups go
 * straight to the engine with the component itself as the key, while searches through the
 * hierarchy, lists of components and messages are passed to the GameObject. Nothing is cached, so
 * each call asks the engine again, and code that needs a sibling often should keep the reference.
 */
#include "ScriptApi/Object/Component.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Object/UlmarException.h"

namespace UlmarEngine {
namespace {
Native<Ref<Transform>(const Component*)> getSiblingTransform{"UlmarEngine.Component::InternalGetTransform"};
Native<Ref<GameObject>(const Component*)> getGameObject{"UlmarEngine.Component::InternalGetGameObject"};
Native<Ref<Component>(const Component*, const Type*)> getSiblingComponent{"UlmarEngine.Component::GetComponent"};
Native<String(const Component*)> getTag{"UlmarEngine.Component::get_tag"};
Native<void(Component*, const String&)> setTag{"UlmarEngine.Component::set_tag"};

using SiblingGetter = Native<AnyRef(const Component*)>;
// These getters share one signature with an untyped result, and the methods below convert it to
// the concrete type. The name and the conversion must therefore agree, as the compiler can't check
// that get_camera yields a Camera.
SiblingGetter getRigidbody{"UlmarEngine.Component::get_rigidbody"};
SiblingGetter getRigidbody2D{"UlmarEngine.Component::get_rigidbody2D"};
SiblingGetter getCamera{"UlmarEngine.Component::get_camera"};
SiblingGetter getSiblingLight{"UlmarEngine.Component::get_light"};
SiblingGetter getAnimation{"UlmarEngine.Component::get_animation"};
SiblingGetter getSiblingRenderer{"UlmarEngine.Component::get_renderer"};
SiblingGetter getAudio{"UlmarEngine.Component::get_audio"};
SiblingGetter getCollider{"UlmarEngine.Component::get_collider"};
SiblingGetter getCollider2D{"UlmarEngine.Component::get_collider2D"};
} // namespace

void Component::Describe(Description<Component>& type) {
    type.Class<Object>("UlmarEngine.Component");
    type.Property("tag", &Component::tag, &Component::SetTag);
    // The signatures include const because the methods are const; without it they would match no
    // overload. A name can have several entries, told apart by their parameters.
    type.Method<void(const String&) const>("BroadcastMessage", &Component::BroadcastMessage);
    type.Method<void(const String&, SendMessageOptions) const>("BroadcastMessage", &Component::BroadcastMessage);
    type.Method<void(const String&, const Value&, SendMessageOptions) const>("BroadcastMessage",
                                                                             &Component::BroadcastMessage);
}

Ref<Transform> Component::transform() const { return getSiblingTransform(this); }
Ref<GameObject> Component::gameObject() const { return getGameObject(this); }
String Component::tag() const { return getTag(this); }
void Component::SetTag(const String& tag) { setTag(this, tag); }

// The explicit conversion gives the untyped engine reference its type. If there is no such
// component, the caller gets null and must check for it.
Ref<Rigidbody> Component::rigidbody() const { return Ref<Rigidbody>(getRigidbody(this)); }
Ref<Rigidbody2D> Component::rigidbody2D() const { return Ref<Rigidbody2D>(getRigidbody2D(this)); }
Ref<Camera> Component::camera() const { return Ref<Camera>(getCamera(this)); }
Ref<Light> Component::light() const { return Ref<Light>(getSiblingLight(this)); }
Ref<Animation> Component::animation() const { return Ref<Animation>(getAnimation(this)); }
Ref<Renderer> Component::renderer() const { return Ref<Renderer>(getSiblingRenderer(this)); }
Ref<AudioSource> Component::audio() const { return Ref<AudioSource>(getAudio(this)); }
Ref<Collider> Component::collider() const { return Ref<Collider>(getCollider(this)); }
Ref<Collider2D> Component::collider2D() const { return Ref<Collider2D>(getCollider2D(this)); }

// Asks the engine directly, without fetching the game object first.
Ref<Component> Component::GetComponent(const Type* type) const { return getSiblingComponent(this, type); }
Ref<Component> Component::GetComponentInChildren(const Type* type) const {
    return gameObject()->GetComponentInChildren(type);
}
Ref<Component> Component::GetComponentInParent(const Type* type) const {
    return gameObject()->GetComponentInParent(type);
}
// The three flags are the same as in GetComponents below, so that the array and the list variant
// ask for the same components. Change them together.
Array<Ref<Component>> Component::GetComponentsWithCorrectReturnType(const Type* type) const {
    return Owner()->GetComponentsInternal(type, false, true, false);
}
// The caller supplies the list, so it can be reused between calls instead of allocating a new
// array each time.
void Component::GetComponents(const Type* type, List<Ref<Component>>& results) const {
    Owner()->GetComponentsForListInternal(type, false, true, false, results);
}

// Owner() comes first, so a detached component throws here and no message is sent.
void Component::BroadcastMessage(const String& name, SendMessageOptions options) const {
    Owner()->BroadcastMessage(name, options);
}
// BroadcastMessage(name) also ends up here, with an empty Value and RequireReceiver as the option.
void Component::BroadcastMessage(const String& name, const Value& parameter, SendMessageOptions options) const {
    Owner()->BroadcastMessage(name, parameter, options);
}

// Fetches the reference once, then tests and returns that same one, so callers can use the result
// without a null check of their own.
Ref<GameObject> Component::Owner() const {
    auto owner = gameObject();
    if (!owner) throw UlmarException("The component is not attached to any game object!");
    return owner;
}

} // namespace UlmarEngine
