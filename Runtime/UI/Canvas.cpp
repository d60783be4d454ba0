#include "Runtime/UI/Canvas.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Transfer/Transfer.h"
#include "Runtime/UI/CanvasGroup.h"
#include "Runtime/UI/CanvasManager.h"
#include "Runtime/UI/RectTransform.h"
#include <numbers>

namespace UI {

template <class Kind> void Canvas::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_RenderMode, "m_RenderMode");
    transfer.Transfer(m_Camera, "m_Camera", kBasicField);
    transfer.Transfer(m_PlaneDistance, "m_PlaneDistance");
    transfer.Transfer(m_PixelPerfect, "m_PixelPerfect");
    transfer.Transfer(m_ReceivesEvents, "m_ReceivesEvents");
    transfer.Transfer(m_OverrideSorting, "m_OverrideSorting");
    transfer.Transfer(m_OverridePixelPerfect, "m_OverridePixelPerfect");
    transfer.Align();
    transfer.Transfer(m_SortingLayerID, "m_SortingLayerID", kHiddenField);
    transfer.Transfer(m_SortingOrder, "m_SortingOrder", kHiddenField);
}
IMPLEMENT_TRANSFER(Canvas)

void Canvas::CheckConsistency() {
    constexpr float kLeastStoredScaleFactor = 0.001f;
    m_ScaleFactor = std::max(m_ScaleFactor, kLeastStoredScaleFactor);
    if (m_RenderMode != RenderMode::ScreenSpaceOverlay && m_RenderMode != RenderMode::ScreenSpaceCamera)
        m_RenderMode = RenderMode::WorldSpace;
    if (IsActiveAndEnabled()) FollowSortingFields(); // active canvases are only changed on the main thread
}

void Canvas::FollowSortingFields() {
    UpdateParentCanvas();
    if (m_IsNested) m_ParentCanvas->m_RenderData.needsRebuildList = true;
    if (GetRenderMode() == RenderMode::ScreenSpaceOverlay) GetCanvasManager().SortCanvases();
}

void Canvas::AwakeAfterLoad(AwakeMode mode) {
    if (mode & (kAwakeFromFile | kAwakeCreated | kAwakeActivated))
        m_CachedSortingLayerValue =
            m_SortingLayerID ? int16_t(GetTagManager().ValueOfSortingLayerUniqueID(m_SortingLayerID)) : 0;
    Super::AwakeAfterLoad(mode);
    m_RenderData.needsRebuildList = true;
    if (!IsActiveAndEnabled()) return;
    if (mode == kAwakeFieldsWritten || mode == kAwakeAnimated) FollowSortingFields();
    if (mode != kAwakeFieldsWritten) return;
    UpdateCanvasRectTransform(true);
    if (!IsDestroyed()) GetTransform().SendMessageToHierarchy(kOnRectTransformDimensionsChange());
}

// ---- settings

Camera* Canvas::GetCamera() const { return GetRoot().m_Camera; }

RenderMode Canvas::GetRenderMode() const {
    const RenderMode mode = GetRoot().m_RenderMode;
    return mode == RenderMode::ScreenSpaceCamera && !GetCamera() ? RenderMode::ScreenSpaceOverlay : mode;
}

bool Canvas::GetPixelPerfect() const {
    return m_ParentCanvas && !m_OverridePixelPerfect ? m_ParentCanvas->GetPixelPerfect() : m_PixelPerfect;
}

float Canvas::GetCanvasAlpha() const {
    if (!m_ParentCanvas) return GetAccumulatedGroupAlpha(GetTransform(), nullptr, 1);
    return GetAccumulatedGroupAlpha(GetTransform(), &m_ParentCanvas->GetTransform(), m_ParentCanvas->GetCanvasAlpha());
}

RectTransform* Canvas::GetRectTransform() const { return DynamicCast<RectTransform>(&GetTransform()); }

/// Keeps a setting that others divide by finite and above 0. Returns true if it changed.
static bool StoreDivisor(float& field, float value) {
    constexpr float kLeast = 1e-4f;
    value = std::max(value, kLeast);
    if (!std::isfinite(value) || field == value) return false;
    field = value;
    return true;
}

void Canvas::SetScaleFactor(float factor) {
    Canvas& root = GetRoot();
    if (!StoreDivisor(root.m_ScaleFactor, factor)) return;
    root.UpdateCanvasRectTransform(true);
    if (!root.IsDestroyed()) root.GetTransform().SendMessageToHierarchy(kOnRectTransformDimensionsChange());
}

void Canvas::SetReferencePixelsPerUnit(float pixels) {
    Canvas& root = GetRoot();
    if (StoreDivisor(root.m_ReferencePixelsPerUnit, pixels))
        root.GetTransform().SendMessageToHierarchy(kOnRectTransformDimensionsChange());
}

// ---- covering the view

static float GetWorldUnitsPerPixel(const Camera& camera, float distance) {
    const float pixels = camera.GetPixelRect().height;
    if (!(std::abs(pixels) > 0)) return 1;
    if (camera.IsOrthographic()) return 2 * camera.GetOrthographicSize() / pixels;
    return 2 * distance * std::tan(camera.GetFov() / 360 * std::numbers::pi_v<float>) / pixels;
}

void Canvas::UpdateCanvasRectTransform(bool placeInFrontOfCamera) {
    RectTransform* rect = m_RenderMode != RenderMode::WorldSpace && IsRootCanvas() ? GetRectTransform() : nullptr;
    if (!rect) return;
    const Camera* camera = m_RenderMode == RenderMode::ScreenSpaceCamera ? GetCamera() : nullptr;
    const Vector2f pixels = camera
                                ? Vector2f{camera->GetPixelRect().width, camera->GetPixelRect().height}
                                : Vector2f{float(GetScreenManager().GetWidth()), float(GetScreenManager().GetHeight())};
    const float scale = (camera ? GetWorldUnitsPerPixel(*camera, m_PlaneDistance) : 1) * m_ScaleFactor;

    // Each setter sends messages to scripts, which may destroy the canvas.
    auto set = [&](void (RectTransform::*setter)(const Vector2f&), const Vector2f& value) {
        if (!IsDestroyed()) (rect->*setter)(value);
    };
    set(&RectTransform::SetAnchorMin, {0, 0});
    set(&RectTransform::SetAnchorMax, {0, 0});
    set(&RectTransform::SetPivot, {0.5f, 0.5f});
    set(&RectTransform::SetSizeDelta, pixels / m_ScaleFactor);
    if (!camera) set(&RectTransform::SetAnchoredPosition, pixels * 0.5f);
    if (IsDestroyed()) return;

    int changes = 0;
    if (!camera && rect->GetRotation() != Quaternionf()) {
        rect->SetRotationQuietly({});
        changes = kRotationChanged;
    }
    if (const Vector3f uniform{scale, scale, scale}; rect->GetLocalScale() != uniform) rect->SetLocalScale(uniform);
    if (camera && placeInFrontOfCamera && !IsDestroyed()) changes = PlaceInFrontOfCamera();
    if (changes && !IsDestroyed()) rect->NotifyTransformChange(changes);
}

int Canvas::PlaceInFrontOfCamera() {
    const Camera* camera = IsRootCanvas() && m_RenderMode == RenderMode::ScreenSpaceCamera ? GetCamera() : nullptr;
    if (!camera || !camera->GetGameObject()) return 0;
    const Transform& eye = *camera->GetGameObject()->GetTransform();
    Transform& own = GetTransform();
    if (eye.IsSelfOrDescendantOf(own)) return 0; // a canvas would push a camera below it further ahead in each frame

    // Changes are found by comparing local poses: due to rounding, a world pose seldom reads back as it was set.
    const Vector3f oldPosition = own.GetLocalPosition();
    const Quaternionf oldRotation = own.GetLocalRotation(), rotation = eye.GetRotation();
    const Vector3f position = eye.GetPosition() + RotateVector(rotation, {0, 0, m_PlaneDistance});
    if (own.GetPosition() != position) own.SetPositionQuietly(position);
    if (own.GetRotation() != rotation) own.SetRotationQuietly(rotation);
    return (own.GetLocalPosition() != oldPosition ? kPositionChanged : 0) |
           (own.GetLocalRotation() != oldRotation ? kRotationChanged : 0);
}

void Canvas::UpdateCameraCanvasPlacement() {
    if (const int changes = PlaceInFrontOfCamera()) GetTransform().NotifyTransformChange(changes);
}

// ---- the tree of canvases

Canvas* Canvas::FindParentCanvas() const {
    for (const Transform* t = GetTransform().GetParent(); t; t = t->GetParent())
        if (auto* canvas = t->GetGameObject()->FindComponent<Canvas>(); canvas && canvas->IsActiveAndEnabled())
            return canvas;
    return nullptr;
}

/// A disabled canvas answers for the one above, which gets its elements once it is destroyed.
Canvas& Canvas::GetSortingRoot() {
    Canvas* above = IsActiveAndEnabled() ? nullptr : FindParentCanvas();
    if (m_IsNested) above = m_ParentCanvas;
    return above ? above->GetSortingRoot() : *this;
}

void Canvas::EnterPlace() {
    m_ParentCanvas = FindParentCanvas(); // set before AddCanvas, which reads the root's render mode
    m_IsNested = m_ParentCanvas && !m_OverrideSorting;
    if (m_IsNested)
        m_ParentCanvas->m_NestedCanvases.push_back(this);
    else
        GetCanvasManager().AddCanvas(*this);
    if (m_ParentCanvas) m_ParentCanvas->m_RenderData.needsRebuildList = true;
    m_RenderData.needsRebuildList = true;
}

void Canvas::LeavePlace() {
    if (std::exchange(m_IsNested, false))
        std::erase(m_ParentCanvas->m_NestedCanvases, this);
    else
        GetCanvasManager().RemoveCanvas(*this);
    if (m_ParentCanvas) m_ParentCanvas->m_RenderData.needsRebuildList = true;
    m_ParentCanvas = nullptr;
}

void Canvas::UpdateParentCanvas() {
    const Canvas* parent = FindParentCanvas();
    if (parent == m_ParentCanvas && m_IsNested == (parent && !m_OverrideSorting)) return;
    LeavePlace();
    EnterPlace();
}

void Canvas::JoinManager() {
    EnterPlace();
    GetTransform().SendMessageToHierarchy(kOnCanvasHierarchyChanged());
    if (!IsDestroyed()) UpdateCanvasRectTransform(true); // a popup covers the screen from its first frame on
}

void Canvas::LeaveManager() {
    LeavePlace();
    ClearElementList();
    m_Batches.ClearBatchMeshes();
    GetTransform().SendMessageToHierarchy(kOnCanvasHierarchyChanged()); // canvases below look for another parent
}

/// Renderers that a disabled canvas hides are listed by the canvas above once it is gone.
void Canvas::WillBeDestroyed() {
    if (Canvas* parent = FindParentCanvas()) parent->m_RenderData.needsRebuildList = true;
}

void Canvas::OnCanvasHierarchyChanged() {
    if (IsActiveAndEnabled()) UpdateParentCanvas();
}

void Canvas::OnTransformChanged(int changes) {
    if (!IsActiveAndEnabled() || !(changes & (kParentChanged | kSiblingOrderChanged))) return;
    UpdateParentCanvas();
    if (m_ParentCanvas) m_ParentCanvas->m_RenderData.needsRebuildList = true;
}

// ---- default materials

static Material* GetNamed(BuiltinMaterial& builtin, const char* name) {
    Material* material = builtin.Get();
    if (material) material->SetName(name);
    return material;
}
static constinit BuiltinMaterial s_DefaultMaterial("UI/Default"), s_DefaultTextMaterial("UI/Default Font");
Material* GetDefaultCanvasMaterial() { return GetNamed(s_DefaultMaterial, "Default UI Material"); }
Material* GetDefaultCanvasTextMaterial() { return GetNamed(s_DefaultTextMaterial, "Default Text Material"); }

} // namespace UI
