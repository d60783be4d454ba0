#include "Runtime/Animation/WatchedObjects.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/ReparentedEvent.h"
#include "Runtime/Objects/Transform.h"
#include <cassert>

void WatchedObjects::Add(Object& object) {
    if (object.HasEventListener(OnEvent, this)) return;
    object.AddEventListener(OnEvent, this);
    m_Objects.push_back(&object);
}

void WatchedObjects::Clear() {
    for (Object* object : m_Objects) object->RemoveEventListener(OnEvent, this);
    m_Objects.clear();
    m_Strays.clear();
}

std::span<Transform* const> WatchedObjects::FindStrays(const Transform& root) {
    if (m_AreStraysKnown) return m_Strays;
    assert(IsMainThread());
    m_AreStraysKnown = true;
    m_Strays.clear();
    for (Object* object : m_Objects)
        if (auto* transform = DynamicCast<Transform>(object); transform && !transform->IsSelfOrDescendantOf(root))
            m_Strays.push_back(transform);
    return m_Strays;
}

void WatchedObjects::OnEvent(void* self, Object& object, ObjectEvent event) {
    auto& watched = *static_cast<WatchedObjects*>(self);
    if (event == ObjectEvent::WillBeDestroyed) {
        object.RemoveEventListener(OnEvent, self);
        std::erase(watched.m_Objects, &object);
        std::erase(watched.m_Strays, &object);
    }
    if (event == kReparentedEvent) watched.m_AreStraysKnown = false;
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
