#include "Runtime/Camera/GUI/GUILayer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/GUI/GUIElementRegistry.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

constexpr uint32_t kLayerThatIgnoresRays = 1 << 2;

template <class Kind> void GUILayer::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(GUILayer)

static float GetDepth(const GUIElement* element) {
    const float z = element->GetGameObject()->GetTransform()->GetLocalPosition().z;
    return std::isnan(z) ? 0 : z; // a NaN would break the sort
}

static TempVector<GUIElement*> CollectElements(uint32_t layers) {
    TempVector<GUIElement*> elements;
    for (InstanceID id : GetGUIElementRegistry().GetElements())
        if (GUIElement* element = PPtr<GUIElement>(id); element && layers >> element->GetGameObject()->GetLayer() & 1)
            elements.push_back(element);
    return elements;
}

void GUILayer::RenderGUIElements() {
    GetGUIElementRegistry().ApplyRequests();
    const Camera* camera = GetGameObject()->FindComponent<Camera>();
    if (!camera) return;
    TempVector<GUIElement*> elements = CollectElements(camera->GetCullingMask());
    std::ranges::sort(elements, {}, GetDepth);
    for (GUIElement* element : elements) element->Draw(camera->GetPixelRect());
}

GUIElement* GUILayer::HitTest(float x, float y) {
    const Camera* camera = GetGameObject()->FindComponent<Camera>();
    if (!camera) return nullptr;
    const Vector3f viewport = camera->ScreenToViewportPoint({x, y, camera->GetNear()});
    if (!(viewport.x >= 0 && viewport.x < 1 && viewport.y >= 0 && viewport.y < 1)) return nullptr;
    const Rectf& window = GetRenderManager().GetWindowRect();
    const Vector2f point = {viewport.x * window.width, viewport.y * window.height};

    GUIElement* top = nullptr;
    for (GUIElement* element : CollectElements(camera->GetCullingMask() & ~kLayerThatIgnoresRays))
        if (element->HitTest(point, camera->GetPixelRect()) && (!top || GetDepth(element) > GetDepth(top)))
            top = element;
    return top;
}
