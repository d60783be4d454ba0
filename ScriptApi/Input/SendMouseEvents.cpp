#include "ScriptApi/Input/SendMouseEvents.h"
#include "ScriptApi/Graphics/GUILayer.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Object/DueDestruction.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Physics/Physics2D.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/Rigidbody2D.h"

namespace UlmarEngine {
namespace {
const String kDown = "OnMouseDown", kUp = "OnMouseUp", kClick = "OnMouseClick", kDrag = "OnMouseDrag";
const String kEnter = "OnMouseEnter", kOver = "OnMouseOver", kExit = "OnMouseExit";
constexpr int32_t kIgnoredLayers = 1 << 2;

template <class Hit> Ref<GameObject> TargetOf(const Hit& hit) {
    if (auto body = hit.rigidbody()) return body->gameObject();
    return hit.collider()->gameObject();
}
} // namespace

void SendMouseEvents::Describe(Description<SendMouseEvents>& type) {
    type.Struct("UlmarEngine.SendMouseEvents");
    type.Method("DoSendMouseEvents", &SendMouseEvents::DoSendMouseEvents);
    type.ResetStatics([] {
        for (int32_t i = 0; i < kHitKinds; ++i) m_LastHit[i] = m_MouseDownHit[i] = m_CurrentHit[i] = {};
        m_MouseRayHits2D = {RaycastHit2D()};
        m_Cameras = {};
    });
}

void SendMouseEvents::HitInfo::SendMessage(const String& name) const {
    // An earlier message may have destroyed the target: a finger that presses a fruit also enters it. What has begun
    // still ends.
    const bool isEnd = name == kUp || name == kExit;
    if (target && (isEnd || !IsDueToBeDestroyed(*target)))
        target->SendMessage(name, SendMessageOptions::DontRequireReceiver);
}

void SendMouseEvents::DoSendMouseEvents(int32_t mouseUsed, int32_t skipRTCameras) {
    const Vector3 mousePosition = Input::mousePosition();
    const int32_t cameraCount = Camera::allCamerasCount();
    if (m_Cameras.Count() != cameraCount) m_Cameras = Array<Ref<Camera>>(size_t(cameraCount));
    if (cameraCount) Camera::GetAllCameras(m_Cameras);

    for (HitInfo& hit : m_CurrentHit) hit = {};
    if (!mouseUsed)
        for (const auto& camera : m_Cameras) // the last camera draws on top, so its hit wins
            if (camera && !(skipRTCameras && camera->targetTexture()) && camera->pixelRect().Contains(mousePosition))
                FindHits(camera, mousePosition);
    for (int32_t i = 0; i < kHitKinds; ++i) SendEvents(i, m_CurrentHit[i]);
}

void SendMouseEvents::FindHits(const Ref<Camera>& camera, const Vector3& mousePosition) {
    if (auto layer = camera->GetComponent<GUILayer>()) {
        auto element = layer->HitTest(mousePosition);
        m_CurrentHit[m_HitIndexGUI] = element ? HitInfo{element->gameObject(), camera} : HitInfo();
    }
    if (!camera->eventMask()) return;

    const Ray ray = camera->ScreenPointToRay(mousePosition);
    const float z = ray.direction().z;
    const float distance = Mathf::Approximately(0, z)
                               ? std::numeric_limits<float>::infinity()
                               : Mathf::Abs((camera->farClipPlane() - camera->nearClipPlane()) / z);
    const int32_t layers = camera->cullingMask() & camera->eventMask() & ~kIgnoredLayers;
    const CameraClearFlags clearFlags = camera->clearFlags();
    const bool hidesOthers = clearFlags == CameraClearFlags::Skybox || clearFlags == CameraClearFlags::SolidColor;

    RaycastHit hit;
    if (Physics::Raycast(ray, hit, distance + 1, layers))
        m_CurrentHit[m_HitIndexPhysics3D] = {TargetOf(hit), camera};
    else if (hidesOthers)
        m_CurrentHit[m_HitIndexPhysics3D] = {};

    if (Physics2D::GetRayIntersectionNonAlloc(ray, m_MouseRayHits2D, distance, layers) == 1)
        m_CurrentHit[m_HitIndexPhysics2D] = {TargetOf(m_MouseRayHits2D[0]), camera};
    else if (hidesOthers)
        m_CurrentHit[m_HitIndexPhysics2D] = {};
}

void SendMouseEvents::SendEvents(int32_t i, const HitInfo& hit) {
    HitInfo &pressed = m_MouseDownHit[i], &last = m_LastHit[i];
    if (Input::GetMouseButtonDown(0)) {
        if (hit) {
            pressed = hit;
            pressed.SendMessage(kDown);
        }
    } else if (!Input::GetMouseButton(0)) {
        if (pressed) {
            if (HitInfo::Compare(hit, pressed)) pressed.SendMessage(kClick);
            pressed.SendMessage(kUp);
            pressed = {};
        }
    } else if (pressed)
        pressed.SendMessage(kDrag);

    if (HitInfo::Compare(hit, last)) {
        if (hit) hit.SendMessage(kOver);
    } else {
        if (last) last.SendMessage(kExit);
        if (hit) {
            hit.SendMessage(kEnter);
            hit.SendMessage(kOver);
        }
    }
    last = hit;
}

} // namespace UlmarEngine
