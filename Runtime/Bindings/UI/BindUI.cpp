#include "Runtime/Bindings/UI/BindUI.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/CanvasDrawing.h"
#include "Runtime/UI/CanvasGroup.h"
#include "Runtime/UI/CanvasManager.h"
#include "Runtime/UI/CanvasRenderer.h"
#include "Runtime/UI/RectTransform.h"
#include "Runtime/UI/RectTransformUtility.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Graphics/CanvasRenderer.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/UI/RegisterUITypes.h"

namespace Api = UlmarEngine;

using namespace UI;

ASSERT_SAME_VALUE(RenderMode::ScreenSpaceOverlay, Api::RenderMode::ScreenSpaceOverlay);
ASSERT_SAME_VALUE(RenderMode::ScreenSpaceCamera, Api::RenderMode::ScreenSpaceCamera);
ASSERT_SAME_VALUE(RenderMode::WorldSpace, Api::RenderMode::WorldSpace);
ASSERT_SAME_FIELD(UIVertex, position, Api::UIVertex, position);
ASSERT_SAME_FIELD(UIVertex, normal, Api::UIVertex, normal);
ASSERT_SAME_FIELD(UIVertex, color, Api::UIVertex, color);
ASSERT_SAME_FIELD(UIVertex, uv0, Api::UIVertex, uv0);
ASSERT_SAME_FIELD(UIVertex, uv1, Api::UIVertex, uv1);
ASSERT_SAME_FIELD(UIVertex, tangent, Api::UIVertex, tangent);

namespace {
using Api::Vector2;
using Script::Ref;

// ---- rect transforms

template <auto getter> auto GetOfRect(const Api::RectTransform* self) {
    return ToScript((Unwrap<RectTransform>(self).*getter)());
}
template <auto setter> void SetOfRect(Api::RectTransform* self, const Vector2& value) {
    (Unwrap<RectTransform>(self).*setter)(ToEngine(value));
}

bool RectangleContainsScreenPoint(const Ref<Api::RectTransform>& rect, const Vector2& point,
                                  const Ref<Api::Camera>& camera) {
    return RectTransformUtility::RectangleContainsScreenPoint(Unwrap<RectTransform>(rect), ToEngine(point),
                                                              Unwrap<Camera>(camera));
}
Vector2 PixelAdjustPoint(const Vector2& point, const Ref<Api::Transform>& element, const Ref<Api::Canvas>& canvas) {
    return ToScript(
        RectTransformUtility::PixelAdjustPoint(ToEngine(point), Unwrap<Transform>(element), Unwrap<Canvas>(canvas)));
}
Api::Rect PixelAdjustRect(const Ref<Api::RectTransform>& rect, const Ref<Api::Canvas>& canvas) {
    return ToScript(RectTransformUtility::PixelAdjustRect(Unwrap<RectTransform>(rect), Unwrap<Canvas>(canvas)));
}

void BindRectTransformNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_get_rect", GetOfRect<&RectTransform::GetRect>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_get_anchorMin", GetOfRect<&RectTransform::GetAnchorMin>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_set_anchorMin", SetOfRect<&RectTransform::SetAnchorMin>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_get_anchorMax", GetOfRect<&RectTransform::GetAnchorMax>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_set_anchorMax", SetOfRect<&RectTransform::SetAnchorMax>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_get_anchoredPosition",
                GetOfRect<&RectTransform::GetAnchoredPosition>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_set_anchoredPosition",
                SetOfRect<&RectTransform::SetAnchoredPosition>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_get_sizeDelta", GetOfRect<&RectTransform::GetSizeDelta>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_set_sizeDelta", SetOfRect<&RectTransform::SetSizeDelta>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_get_pivot", GetOfRect<&RectTransform::GetPivot>);
    binder.Bind("UlmarEngine.RectTransform::INTERNAL_set_pivot", SetOfRect<&RectTransform::SetPivot>);

    binder.Bind("UlmarEngine.RectTransformUtility::INTERNAL_CALL_RectangleContainsScreenPoint",
                RectangleContainsScreenPoint);
    binder.Bind("UlmarEngine.RectTransformUtility::INTERNAL_CALL_PixelAdjustPoint", PixelAdjustPoint);
    binder.Bind("UlmarEngine.RectTransformUtility::PixelAdjustRect", PixelAdjustRect);
}

// ---- canvases and groups

template <class Result, auto getter> Result GetOfCanvas(const Api::Canvas* self) {
    return Result((Unwrap<Canvas>(self).*getter)());
}
template <auto setter> void SetOfCanvas(Api::Canvas* self, float value) { (Unwrap<Canvas>(self).*setter)(value); }
template <auto getter> bool GetOfGroup(const Api::CanvasGroup* self) { return (Unwrap<CanvasGroup>(self).*getter)(); }
template <auto getter> Ref<Api::Material> GetMaterial() { return Wrap<Api::Material>(getter()); }

Ref<Api::Camera> GetWorldCamera(const Api::Canvas* self) { return Wrap<Api::Camera>(Unwrap<Canvas>(self).GetCamera()); }
Ref<Api::Canvas> GetSortingRoot(const Api::Canvas* self) {
    return Wrap<Api::Canvas>(&Unwrap<Canvas>(self).GetSortingRoot());
}
float GetCanvasNearness(const Api::Canvas* self, const Ref<Api::Camera>& camera) {
    return ::UI::GetNearness(Unwrap<Canvas>(self), Unwrap<Camera>(&*camera));
}
int32_t GetRenderOrder(const Api::Canvas* self) { return GetCanvasManager().GetCanvasIndex(Unwrap<Canvas>(self)); }

void BindCanvasNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Canvas::get_renderMode", GetOfCanvas<int32_t, &Canvas::GetRenderMode>);
    binder.Bind("UlmarEngine.Canvas::get_isRootCanvas", GetOfCanvas<bool, &Canvas::IsRootCanvas>);
    binder.Bind("UlmarEngine.Canvas::get_sortingRoot", GetSortingRoot);
    binder.Bind("UlmarEngine.Canvas::get_worldCamera", GetWorldCamera);
    binder.Bind("UlmarEngine.Canvas::get_scaleFactor", GetOfCanvas<float, &Canvas::GetScaleFactor>);
    binder.Bind("UlmarEngine.Canvas::set_scaleFactor", SetOfCanvas<&Canvas::SetScaleFactor>);
    binder.Bind("UlmarEngine.Canvas::get_referencePixelsPerUnit",
                GetOfCanvas<float, &Canvas::GetReferencePixelsPerUnit>);
    binder.Bind("UlmarEngine.Canvas::set_referencePixelsPerUnit", SetOfCanvas<&Canvas::SetReferencePixelsPerUnit>);
    binder.Bind("UlmarEngine.Canvas::get_pixelPerfect", GetOfCanvas<bool, &Canvas::GetPixelPerfect>);
    binder.Bind("UlmarEngine.Canvas::GetNearness", GetCanvasNearness);
    binder.Bind("UlmarEngine.Canvas::get_renderOrder", GetRenderOrder);
    binder.Bind("UlmarEngine.Canvas::get_sortingOrder", GetOfCanvas<int32_t, &Canvas::GetSortingOrder>);
    binder.Bind("UlmarEngine.Canvas::get_cachedSortingLayerValue",
                GetOfCanvas<int32_t, &Canvas::GetCachedSortingLayerValue>);
    binder.Bind("UlmarEngine.Canvas::GetDefaultCanvasMaterial", GetMaterial<GetDefaultCanvasMaterial>);
    binder.Bind("UlmarEngine.Canvas::GetDefaultCanvasTextMaterial", GetMaterial<GetDefaultCanvasTextMaterial>);

    binder.Bind("UlmarEngine.CanvasGroup::get_interactable", GetOfGroup<&CanvasGroup::IsInteractable>);
    binder.Bind("UlmarEngine.CanvasGroup::get_blocksRaycasts", GetOfGroup<&CanvasGroup::BlocksRaycasts>);
    binder.Bind("UlmarEngine.CanvasGroup::get_ignoreParentGroups", GetOfGroup<&CanvasGroup::IgnoresParentGroups>);
}

// ---- renderers

Api::Color GetColor(const Api::CanvasRenderer* self) { return ToScript(Unwrap<CanvasRenderer>(self).GetColor()); }
void SetColor(Api::CanvasRenderer* self, const Api::Color& color) {
    Unwrap<CanvasRenderer>(self).SetColor(ToEngine(color));
}
void SetIsMask(Api::CanvasRenderer* self, bool isMask) { Unwrap<CanvasRenderer>(self).SetIsMask(isMask); }
void SetMaterial(Api::CanvasRenderer* self, const Ref<Api::Material>& material, const Ref<Api::Texture>& texture) {
    Unwrap<CanvasRenderer>(self).SetMaterial(Unwrap<Material>(material), Unwrap<Texture>(texture));
}
void SetFirstVertices(Api::CanvasRenderer* self, const Script::List<Api::UIVertex>& vertices, int32_t count) {
    const auto* first = reinterpret_cast<const UIVertex*>(vertices.data());
    Unwrap<CanvasRenderer>(self).SetVertices({first, size_t(std::clamp(count, 0, vertices.Count()))});
}
void SetVerticesOfList(Api::CanvasRenderer* self, const Script::List<Api::UIVertex>& vertices) {
    SetFirstVertices(self, vertices, vertices.Count());
}
void SetVerticesOfArray(Api::CanvasRenderer* self, const Script::Array<Api::UIVertex>& vertices, int32_t size) {
    SetFirstVertices(self, vertices, size);
}
void Clear(Api::CanvasRenderer* self) { Unwrap<CanvasRenderer>(self).Clear(); }
int32_t GetAbsoluteDepth(const Api::CanvasRenderer* self) { return Unwrap<CanvasRenderer>(self).GetAbsoluteDepth(); }

void BindCanvasRendererNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.CanvasRenderer::GetColor", GetColor);
    binder.Bind("UlmarEngine.CanvasRenderer::INTERNAL_CALL_SetColor", SetColor);
    binder.Bind("UlmarEngine.CanvasRenderer::set_isMask", SetIsMask);
    binder.Bind("UlmarEngine.CanvasRenderer::SetMaterial", SetMaterial);
    binder.Bind("UlmarEngine.CanvasRenderer::SetVerticesInternal", SetVerticesOfList);
    binder.Bind("UlmarEngine.CanvasRenderer::SetVerticesInternalArray", SetVerticesOfArray);
    binder.Bind("UlmarEngine.CanvasRenderer::Clear", Clear);
    binder.Bind("UlmarEngine.CanvasRenderer::get_absoluteDepth", GetAbsoluteDepth);
}
} // namespace

void BindUI() {
    Api::RegisterUITypes();
    BindNatives(BindRectTransformNatives);
    BindNatives(BindCanvasNatives);
    BindNatives(BindCanvasRendererNatives);
}
