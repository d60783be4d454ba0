#include "ScriptApi/UI/GraphicRaycaster.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "ScriptApi/UI/GraphicRegistry.h"
#include "ScriptApi/UI/Utilities/ListPool.h"
#include <cfloat>

namespace UlmarEngine::UI {

using EventSystems::RaycastResult;

void GraphicRaycaster::Describe(Description<GraphicRaycaster>& type) {
    using Self = GraphicRaycaster;
    type.Class<BaseRaycaster>("UlmarEngine.UI.GraphicRaycaster", RequireComponent{&TypeOf<Canvas>()},
                              AddComponentMenu{"Event/Graphic Raycaster"});
    type.Field("m_IgnoreReversedGraphics", &Self::m_IgnoreReversedGraphics, SerializeField(),
               FormerlySerializedAsAttribute{"ignoreReversedGraphics"});
    type.Field("m_BlockingObjects", &Self::m_BlockingObjects, SerializeField(),
               FormerlySerializedAsAttribute{"blockingObjects"});
    type.Field("m_BlockingMask", &Self::m_BlockingMask, SerializeField());
    type.Property("ignoreReversedGraphics", &Self::ignoreReversedGraphics, &Self::SetIgnoreReversedGraphics);
    type.Property("blockingObjects", &Self::blockingObjects, &Self::SetBlockingObjects);
}

const Ref<Canvas>& GraphicRaycaster::canvas() const {
    if (!m_Canvas) m_Canvas = GetComponent<Canvas>();
    return m_Canvas;
}
bool GraphicRaycaster::IsOverlay() const {
    return canvas() && m_Canvas->renderMode() == RenderMode::ScreenSpaceOverlay;
}

Ref<Camera> GraphicRaycaster::eventCamera() const {
    if (!canvas() || IsOverlay()) return nullptr; // includes a camera canvas whose camera is missing
    const Ref<Camera> camera = m_Canvas->worldCamera();
    return camera ? camera : Camera::main();
}
int32_t GraphicRaycaster::sortOrderPriority() const {
    return IsOverlay() ? m_Canvas->sortingRoot()->sortingOrder() : BaseRaycaster::sortOrderPriority();
}
int32_t GraphicRaycaster::renderOrderPriority() const {
    return IsOverlay() ? m_Canvas->sortingRoot()->renderOrder() : BaseRaycaster::renderOrderPriority();
}

/// Collects the graphics under the pointer, topmost first.
void GraphicRaycaster::Raycast(const Ref<Canvas>& canvas, const Ref<Camera>& eventCamera,
                               const Vector2& pointerPosition, List<Ref<Graphic>>& results) {
    for (const Ref<Graphic>& graphic : GraphicRegistry::GetGraphicsForCanvas(canvas))
        if (graphic && graphic->depth() != -1 &&
            RectTransformUtility::RectangleContainsScreenPoint(graphic->rectTransform(), pointerPosition, eventCamera))
            results.Add(graphic);
    // Filters run after the loop over the registry, as they are scripts and may change it.
    results.RemoveAll(
        [&](const Ref<Graphic>& graphic) { return !graphic || !graphic->Raycast(pointerPosition, eventCamera); });
    results.RemoveAll([](const Ref<Graphic>& graphic) { return !graphic; });
    SortInPlace(results, [](const Ref<Graphic>& a, const Ref<Graphic>& b) { return b->depth() - a->depth(); });
}

/// Returns the distance from which colliders block graphics. A flat one counts instead of a solid one, also if it is
/// farther away: existing games rely on it.
float GraphicRaycaster::GetBlockingDistance(const Camera& camera, const Ray& ray) const {
    const bool all = m_BlockingObjects == BlockingObjects::All;
    const float length = camera.farClipPlane() - camera.nearClipPlane();
    float distance = FLT_MAX;
    if (all || m_BlockingObjects == BlockingObjects::ThreeD) {
        RaycastHit hit;
        if (Physics::Raycast(ray, hit, length, m_BlockingMask)) distance = hit.distance();
    }
    if (all || m_BlockingObjects == BlockingObjects::TwoD) {
        constexpr float kJustBefore = 0.9999f; // colliders also block a canvas in their own plane
        Array<RaycastHit2D> hits(1);
        if (Physics2D::GetRayIntersectionNonAlloc(ray, hits, length, m_BlockingMask) == 1)
            distance = hits[0].fraction() * length * kJustBefore;
    }
    return distance;
}

static bool IsInViewport(const Vector2& position, const Ref<Camera>& camera) {
    const Vector2 point = camera ? Vector2(camera->ScreenToViewportPoint(position))
                                 : Vector2{position.x / float(Screen::width()), position.y / float(Screen::height())};
    return point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1;
}

void GraphicRaycaster::Raycast(const Ref<EventSystems::PointerEventData>& eventData,
                               List<RaycastResult>& resultAppendList) {
    if (!canvas()) return;
    const Ref<Camera> camera = eventCamera();
    if (!IsInViewport(eventData->position, camera)) return;
    const Ray ray = camera ? camera->ScreenPointToRay(eventData->position) : Ray();
    const Vector3 viewDirection = camera ? camera->transform()->forward() : Vector3::forward();
    const float hitDistance = camera ? GetBlockingDistance(*camera, ray) : FLT_MAX;

    RaycastResult result;
    result.module = this;
    const Ref<Canvas> sortingRoot = m_Canvas->sortingRoot();
    result.sortingLayer = sortingRoot->cachedSortingLayerValue();
    result.sortingOrder = sortingRoot->sortingOrder();
    const PooledList<Ref<Graphic>> graphics;
    Raycast(m_Canvas, camera, eventData->position, *graphics);
    for (const Ref<Graphic>& graphic : graphics) {
        const Ref<Transform> place = graphic->transform();
        const Vector3 normal = place->forward();
        if (m_IgnoreReversedGraphics && !(Vector3::Dot(viewDirection, normal) > 0)) continue;
        if (camera)
            result.distance =
                Vector3::Dot(normal, place->position() - ray.origin()) / Vector3::Dot(normal, ray.direction());
        if (!(result.distance >= 0 && result.distance < hitDistance)) continue;
        result.gameObject = graphic->gameObject();
        result.index = float(resultAppendList.Count());
        result.depth = graphic->depth();
        resultAppendList.Add(result);
    }
}

} // namespace UlmarEngine::UI
