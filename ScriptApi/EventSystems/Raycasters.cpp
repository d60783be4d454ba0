#include "ScriptApi/EventSystems/Physics2DRaycaster.h"
#include "ScriptApi/EventSystems/RaycasterManager.h"
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "ScriptCore/SortInPlace.h"

namespace UlmarEngine::EventSystems {

void BaseRaycaster::Describe(Description<BaseRaycaster>& type) {
    type.Class<UIBehaviour>("UlmarEngine.EventSystems.BaseRaycaster");
    type.ResetStatics([] { RaycasterManager::s_Raycasters = {}; });
}
void BaseRaycaster::OnEnable() { RaycasterManager::AddRaycaster(this); }
void BaseRaycaster::OnDisable() { RaycasterManager::RemoveRaycasters(this); }

void PhysicsRaycaster::Describe(Description<PhysicsRaycaster>& type) {
    type.Class<BaseRaycaster>("UlmarEngine.EventSystems.PhysicsRaycaster", RequireComponent{&TypeOf<Camera>()},
                              AddComponentMenu{"Event/Physics Raycaster"});
    type.Field("m_EventMask", &PhysicsRaycaster::m_EventMask, SerializeField());
    type.Property("eventMask", &PhysicsRaycaster::eventMask, &PhysicsRaycaster::SetEventMask);
}

Ref<Camera> PhysicsRaycaster::eventCamera() const {
    if (!m_EventCamera) m_EventCamera = GetComponent<Camera>();
    return m_EventCamera ? m_EventCamera : Camera::main();
}
int32_t PhysicsRaycaster::depth() const {
    constexpr int32_t kDepthWithoutCamera = 0xFFFFFF;
    const Ref<Camera> camera = eventCamera();
    return camera ? Saturated<int32_t>(camera->depth()) : kDepthWithoutCamera;
}
int32_t PhysicsRaycaster::finalEventMask() const {
    const Ref<Camera> camera = eventCamera();
    return camera ? camera->cullingMask() & m_EventMask : kNoEventMaskSet;
}

void PhysicsRaycaster::Raycast(const Ref<PointerEventData>& eventData, List<RaycastResult>& resultAppendList) {
    const Ref<Camera> camera = eventCamera();
    if (!camera) return;
    const Ray ray = camera->ScreenPointToRay(eventData->position);
    Array<RaycastHit> hits =
        Physics::RaycastAll(ray, camera->farClipPlane() - camera->nearClipPlane(), finalEventMask());
    SortInPlace(hits, [](const RaycastHit& a, const RaycastHit& b) { return int(a.distance() > b.distance()); });
    for (const RaycastHit& hit : hits) {
        RaycastResult result;
        result.gameObject = hit.collider()->gameObject();
        result.module = this;
        result.distance = hit.distance();
        result.index = float(resultAppendList.Count());
        result.worldPosition = hit.point();
        result.worldNormal = hit.normal();
        resultAppendList.Add(result);
    }
}

void Physics2DRaycaster::Describe(Description<Physics2DRaycaster>& type) {
    type.Class<PhysicsRaycaster>("UlmarEngine.EventSystems.Physics2DRaycaster", RequireComponent{&TypeOf<Camera>()},
                                 AddComponentMenu{"Event/Physics 2D Raycaster"});
}

/// The distance by which the camera sorts sprites.
static float GetSortingDistance(const Camera& camera, const Ray& ray, const Vector3& position) {
    const TransparencySortMode mode = camera.transparencySortMode();
    const bool isAlongView =
        mode == TransparencySortMode::Default ? camera.orthographic() : mode == TransparencySortMode::Orthographic;
    const Ref<Transform> eye = camera.transform();
    return isAlongView ? Vector3::Dot(eye->forward(), position - ray.origin())
                       : Vector3::Distance(eye->position(), position);
}

void Physics2DRaycaster::Raycast(const Ref<PointerEventData>& eventData, List<RaycastResult>& resultAppendList) {
    const Ref<Camera> camera = eventCamera();
    if (!camera) return;
    const Ray ray = camera->ScreenPointToRay(eventData->position);
    const float length = camera->farClipPlane() - camera->nearClipPlane();
    Array<RaycastHit2D> hits(8);
    int32_t count = 0;
    while ((count = Physics2D::GetRayIntersectionNonAlloc(ray, hits, length, finalEventMask())) == hits.Count())
        hits = Array<RaycastHit2D>(hits.Count() * 2); // there may be more
    for (int32_t i = 0; i < count; ++i) {
        const RaycastHit2D& hit = hits[i];
        RaycastResult result;
        result.gameObject = hit.collider()->gameObject();
        result.module = this;
        result.distance = GetSortingDistance(*camera, ray, result.gameObject->transform()->position());
        result.index = float(resultAppendList.Count());
        result.worldPosition = hit.point();
        result.worldNormal = hit.normal();
        if (const auto sprite = result.gameObject->GetComponent<SpriteRenderer>()) {
            result.sortingLayer = sprite->sortingLayerValue();
            result.sortingOrder = sprite->sortingOrder();
        }
        resultAppendList.Add(result);
    }
}

} // namespace UlmarEngine::EventSystems
