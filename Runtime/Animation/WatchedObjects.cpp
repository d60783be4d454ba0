#include "Runtime/Animation/WatchedObjects.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Objects/Transform.h"

void WatchedObjects::Add(Object& object) {
    if (object.HasEventListener(OnEvent, this)) return;
    object.AddEventListener(OnEvent, this);
    m_Objects.push_back(&object);
}

void WatchedObjects::Clear() {
    for (Object* object : m_Objects) object->RemoveEventListener(OnEvent, this);
    m_Objects.clear();
}

void WatchedObjects::OnEvent(void* self, Object& object, ObjectEvent event) {
    auto& watched = *static_cast<WatchedObjects*>(self);
    if (event == ObjectEvent::WillBeDestroyed) {
        object.RemoveEventListener(OnEvent, self);
        std::erase(watched.m_Objects, &object);
    }
    watched.m_Listener(watched.m_UserData, object, event);
}

void WatchRenderersBelow(WatchedObjects& renderers, const Transform& root) {
    if (auto* renderer = root.GetGameObject()->FindComponent<Renderer>()) renderers.Add(*renderer);
    for (size_t i = 0; i < root.GetChildCount(); ++i) WatchRenderersBelow(renderers, *root.GetChild(i));
}

bool IsAnyRendererVisible(const WatchedObjects& renderers) {
    return std::ranges::any_of(
        renderers.Get(), [](const Object* each) { return static_cast<const Renderer*>(each)->IsVisibleInScene(); });
}
