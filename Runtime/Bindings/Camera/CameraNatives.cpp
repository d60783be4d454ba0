#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Textures/RenderTexture.h"
#include "ScriptApi/Graphics/Camera.h"

namespace Api = UlmarEngine;

ASSERT_SAME_VALUE(Camera::kClearSkybox, Api::CameraClearFlags::Skybox);
ASSERT_SAME_VALUE(Camera::kClearSolidColor, Api::CameraClearFlags::SolidColor);
ASSERT_SAME_VALUE(Camera::kClearDepthOnly, Api::CameraClearFlags::Depth);
ASSERT_SAME_VALUE(Camera::kClearNothing, Api::CameraClearFlags::Nothing);
ASSERT_SAME_VALUE(Camera::kSortPerspective, Api::TransparencySortMode::Perspective);
ASSERT_SAME_VALUE(Camera::kSortOrthographic, Api::TransparencySortMode::Orthographic);

namespace {
using Self = Api::Camera;
using Api::Vector3;
using Script::Ref;

template <class V, auto method> V Get(const Self* self) { return V((Unwrap<Camera>(self).*method)()); }
template <class V, auto method, class EngineValue = V> void Set(Self* self, V value) {
    (Unwrap<Camera>(self).*method)(EngineValue(value));
}
template <auto method> Vector3 Convert(const Self* self, const Vector3& point) {
    return ToScript((Unwrap<Camera>(self).*method)(ToEngine(point)));
}

Ref<Self> GetMain() {
    for (GameObject* gameObject : FindGameObjectsWithTag(GetTagManager().TagFromName("MainCamera")))
        if (Camera* camera = gameObject->FindComponent<Camera>(); camera && camera->IsEnabled())
            return Wrap<Self>(camera);
    return nullptr;
}

int32_t GetAllCamerasCount() {
    return int32_t(GetRenderManager().GetOnscreenCameras().size() + GetRenderManager().GetOffscreenCameras().size());
}

int32_t GetAllCameras(Script::Array<Ref<Self>>& cameras) { // the script side has checked that the array is long enough
    int32_t count = 0;
    for (auto* list : {&GetRenderManager().GetOnscreenCameras(), &GetRenderManager().GetOffscreenCameras()})
        for (Camera* camera : *list) cameras[count++] = Wrap<Self>(camera);
    for (int32_t i = count; i < cameras.Count(); ++i) cameras[i] = nullptr;
    return count;
}

void SetBackgroundColor(Self* self, const Api::Color& color) {
    Unwrap<Camera>(self).SetBackgroundColor(ToEngine(color));
}
Api::Rect GetRect(const Self* self) { return ToScript(Unwrap<Camera>(self).GetNormalizedViewportRect()); }
void SetRect(Self* self, const Api::Rect& rect) { Unwrap<Camera>(self).SetNormalizedViewportRect(ToEngine(rect)); }
Api::Rect GetPixelRect(const Self* self) { return ToScript(Unwrap<Camera>(self).GetPixelRect()); }
Ref<Api::RenderTexture> GetTargetTexture(const Self* self) {
    return Wrap<Api::RenderTexture>(Unwrap<Camera>(self).GetTargetTexture());
}

Vector3 WorldToScreenPoint(const Self* self, const Vector3& point) {
    return ToScript(Unwrap<Camera>(self).WorldToScreenPoint(ToEngine(point)));
}
Api::Ray ScreenPointToRay(const Self* self, const Vector3& point) {
    return ToScript(Unwrap<Camera>(self).ScreenPointToRay({point.x, point.y}));
}
} // namespace

void BindCameraNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Camera::get_main", GetMain);
    binder.Bind("UlmarEngine.Camera::get_allCamerasCount", GetAllCamerasCount);
    binder.Bind("UlmarEngine.Camera::GetAllCameras", GetAllCameras);

    binder.Bind("UlmarEngine.Camera::get_fieldOfView", Get<float, &Camera::GetFov>);
    binder.Bind("UlmarEngine.Camera::set_fieldOfView", Set<float, &Camera::SetFov>);
    binder.Bind("UlmarEngine.Camera::get_nearClipPlane", Get<float, &Camera::GetNear>);
    binder.Bind("UlmarEngine.Camera::set_nearClipPlane", Set<float, &Camera::SetNear>);
    binder.Bind("UlmarEngine.Camera::get_farClipPlane", Get<float, &Camera::GetFar>);
    binder.Bind("UlmarEngine.Camera::set_farClipPlane", Set<float, &Camera::SetFar>);
    binder.Bind("UlmarEngine.Camera::get_orthographic", Get<bool, &Camera::IsOrthographic>);
    binder.Bind("UlmarEngine.Camera::set_orthographic", Set<bool, &Camera::SetOrthographic>);
    binder.Bind("UlmarEngine.Camera::get_orthographicSize", Get<float, &Camera::GetOrthographicSize>);
    binder.Bind("UlmarEngine.Camera::set_orthographicSize", Set<float, &Camera::SetOrthographicSize>);
    binder.Bind("UlmarEngine.Camera::get_transparencySortMode", Get<int32_t, &Camera::GetTransparencySortMode>);
    binder.Bind("UlmarEngine.Camera::set_transparencySortMode",
                Set<int32_t, &Camera::SetTransparencySortMode, Camera::TransparencySortMode>);

    binder.Bind("UlmarEngine.Camera::get_depth", Get<float, &Camera::GetDepth>);
    binder.Bind("UlmarEngine.Camera::set_depth", Set<float, &Camera::SetDepth>);
    binder.Bind("UlmarEngine.Camera::get_cullingMask", Get<int32_t, &Camera::GetCullingMask>);
    binder.Bind("UlmarEngine.Camera::set_cullingMask", Set<int32_t, &Camera::SetCullingMask, uint32_t>);
    binder.Bind("UlmarEngine.Camera::get_eventMask", Get<int32_t, &Camera::GetEventMask>);
    binder.Bind("UlmarEngine.Camera::set_eventMask", Set<int32_t, &Camera::SetEventMask>);
    binder.Bind("UlmarEngine.Camera::get_clearFlags", Get<int32_t, &Camera::GetClearFlags>);
    binder.Bind("UlmarEngine.Camera::set_clearFlags", Set<int32_t, &Camera::SetClearFlags, uint32_t>);
    binder.Bind("UlmarEngine.Camera::INTERNAL_set_backgroundColor", SetBackgroundColor);

    binder.Bind("UlmarEngine.Camera::INTERNAL_get_rect", GetRect);
    binder.Bind("UlmarEngine.Camera::INTERNAL_set_rect", SetRect);
    binder.Bind("UlmarEngine.Camera::INTERNAL_get_pixelRect", GetPixelRect);
    binder.Bind("UlmarEngine.Camera::get_targetTexture", GetTargetTexture);

    binder.Bind("UlmarEngine.Camera::INTERNAL_CALL_WorldToScreenPoint", WorldToScreenPoint);
    binder.Bind("UlmarEngine.Camera::INTERNAL_CALL_WorldToViewportPoint", Convert<&Camera::WorldToViewportPoint>);
    binder.Bind("UlmarEngine.Camera::INTERNAL_CALL_ViewportToWorldPoint", Convert<&Camera::ViewportToWorldPoint>);
    binder.Bind("UlmarEngine.Camera::INTERNAL_CALL_ScreenToWorldPoint", Convert<&Camera::ScreenToWorldPoint>);
    binder.Bind("UlmarEngine.Camera::INTERNAL_CALL_ScreenToViewportPoint", Convert<&Camera::ScreenToViewportPoint>);
    binder.Bind("UlmarEngine.Camera::INTERNAL_CALL_ScreenPointToRay", ScreenPointToRay);
}
