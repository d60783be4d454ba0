/*
 * Creates game objects, finds their components and sends them messages, with the engine holding
 * the actual state. Most methods forward one call, but the single-component searches through
 * children and parents are done here, by following transforms and asking each active object in
 * turn. Creation comes first: the other calls need the engine object that a constructor or
 * MadeByScript sets up.
 */
#include "ScriptApi/Object/Component.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine {
namespace {
using AddFound = void (*)(void* list, const AnyRef& component);

Native<void(GameObject*, const String&)> createGameObject{"UlmarEngine.GameObject::Internal_CreateGameObject"};
Native<Ref<Component>(GameObject*, const Type*)> addComponent{"UlmarEngine.GameObject::Internal_AddComponentWithType"};
Native<Ref<Component>(const GameObject*, const Type*)> getGameObjectComponent{"UlmarEngine.GameObject::GetComponent"};
// Reports components through a callback, so that one native function can fill lists of different
// element types. The list is only an opaque pointer here, and the callback must know its real
// type.
Native<void(const GameObject*, const Type*, bool, bool, bool, void*, AddFound)> getComponentsForList{
    "UlmarEngine.GameObject::GetComponentsForListInternal"};
Native<Ref<Transform>(const GameObject*)> getGameObjectTransform{"UlmarEngine.GameObject::get_transform"};
Native<AnyRef(const GameObject*)> getGameObjectLight{"UlmarEngine.GameObject::get_light"};
Native<AnyRef(const GameObject*)> getGameObjectRenderer{"UlmarEngine.GameObject::get_renderer"};
Native<int32_t(const GameObject*)> getLayer{"UlmarEngine.GameObject::get_layer"};
Native<void(GameObject*, int32_t)> setLayer{"UlmarEngine.GameObject::set_layer"};
Native<void(GameObject*, bool)> setActive{"UlmarEngine.GameObject::SetActive"};
Native<bool(const GameObject*)> getActiveSelf{"UlmarEngine.GameObject::get_activeSelf"};
Native<bool(const GameObject*)> getActiveInHierarchy{"UlmarEngine.GameObject::get_activeInHierarchy"};
Native<void(const GameObject*, const String&, const Value&)> sendMessage{"UlmarEngine.GameObject::SendMessage"};
Native<void(const GameObject*, const String&, const Value&)> broadcastMessage{
    "UlmarEngine.GameObject::BroadcastMessage"};
Native<Ref<GameObject>(const String&)> find{"UlmarEngine.GameObject::Find"};
} // namespace

void GameObject::Describe(Description<GameObject>& type) {
    type.Class<Object>("UlmarEngine.GameObject");
    type.Property("layer", &GameObject::layer, &GameObject::SetLayer);
    // Can be set by name but not read, as no getter is given.
    type.Property("isStatic", nullptr, &GameObject::SetIsStatic);
    type.Method("SetActive", &GameObject::SetActive);
    type.Method<void(const String&, SendMessageOptions) const>("SendMessage", &GameObject::SendMessage);
    type.Method<void(const String&, const Value&, SendMessageOptions) const>("SendMessage", &GameObject::SendMessage);
    type.Method<void(const String&) const>("SendMessage", &GameObject::SendMessage);
    type.Method<void(const String&) const>("BroadcastMessage", &GameObject::BroadcastMessage);
    type.Method<void(const String&, SendMessageOptions) const>("BroadcastMessage", &GameObject::BroadcastMessage);
    type.Method<void(const String&, const Value&, SendMessageOptions) const>("BroadcastMessage",
                                                                             &GameObject::BroadcastMessage);
}

GameObject::GameObject(const String& name) { createGameObject(this, name); }
// Gives an engine object to a game object that has none yet, which shows in an instance ID of 0.
// Without the test, one that was already created by name would get a second engine object.
void GameObject::MadeByScript() {
    if (!GetInstanceID()) createGameObject(this, nullptr);
}
// Delegates to the constructor above, so the engine object exists before the first component is
// added. Components are added in array order, which matters if one relies on another being there.
GameObject::GameObject(const String& name, const Array<const Type*>& components) : GameObject(name) {
    for (const Type* type : components) AddComponent(type);
}

Ref<Transform> GameObject::transform() const { return getGameObjectTransform(this); }
// The engine returns an untyped reference, which is converted to the concrete type here, as in
// Component.
Ref<Light> GameObject::light() const { return Ref<Light>(getGameObjectLight(this)); }
Ref<Renderer> GameObject::renderer() const { return Ref<Renderer>(getGameObjectRenderer(this)); }
int32_t GameObject::layer() const { return getLayer(this); }
void GameObject::SetLayer(int32_t layer) { setLayer(this, layer); }
void GameObject::SetActive(bool active) { setActive(this, active); }
bool GameObject::activeSelf() const { return getActiveSelf(this); }
bool GameObject::activeInHierarchy() const { return getActiveInHierarchy(this); }
Ref<Component> GameObject::AddComponent(const Type* type) { return addComponent(this, type); }
Ref<Component> GameObject::GetComponent(const Type* type) const { return getGameObjectComponent(this, type); }

// Searches depth first: the object itself, then each child with all its descendants before the
// next child. With children A and B, and A1 below A, the order is self, A, A1, B, and the first
// match wins.
Ref<Component> GameObject::GetComponentInChildren(const Type* type) const {
    // Components of an inactive object are passed over.
    if (activeInHierarchy())
        if (auto found = GetComponent(type)) return found;
    auto self = transform();
    // The test of self ends the search with null if there is no transform. The child count is read
    // again on each pass rather than kept from the start.
    for (int32_t i = 0; self && i < self->childCount(); ++i)
        if (auto found = self->GetChild(i)->gameObject()->GetComponentInChildren(type)) return found;
    return nullptr;
}
// Looks at the object itself, then at its ancestors from the nearest to the root, and returns the
// first match.
Ref<Component> GameObject::GetComponentInParent(const Type* type) const {
    if (activeInHierarchy())
        if (auto found = GetComponent(type)) return found;
    // Starts at the parent, since the object itself has been dealt with above. A root has no
    // parent, so the loop is skipped and the result is null.
    for (auto parent = transform()->parent(); parent; parent = parent->parent()) {
        auto owner = parent->gameObject();
        // An inactive ancestor is skipped without ending the walk, because one further up can
        // still be active. If a child and its parent are inactive below an active root, only the
        // root's components are considered.
        if (!owner->activeInHierarchy()) continue;
        if (auto found = owner->GetComponent(type)) return found;
    }
    return nullptr;
}
// The shared way to the native search behind lists of components. The add function must fit the
// type that list really points to, since void* hides a mismatch from the compiler.
void GameObject::FindComponents(const Type* type, bool recursive, bool includeInactive, bool reverse, void* list,
                                AddFound add) const {
    // Three bools in a row are easy to swap unnoticed: the order is recursive, includeInactive,
    // reverse, as in the declaration of the native function.
    getComponentsForList(this, type, recursive, includeInactive, reverse, list, add);
}

// The engine function always takes a value, so a message without one is sent with null.
void GameObject::SendMessage(const String& name, SendMessageOptions) const { sendMessage(this, name, nullptr); }
void GameObject::SendMessage(const String& name, const Value& value, SendMessageOptions) const {
    sendMessage(this, name, value);
}
void GameObject::BroadcastMessage(const String& name, SendMessageOptions) const {
    broadcastMessage(this, name, nullptr);
}
// Differs from SendMessage only in the native function that it calls, which also reaches the
// objects below this one.
void GameObject::BroadcastMessage(const String& name, const Value& parameter, SendMessageOptions) const {
    broadcastMessage(this, name, parameter);
}
Ref<GameObject> GameObject::Find(const String& name) { return find(name); }

} // namespace UlmarEngine
