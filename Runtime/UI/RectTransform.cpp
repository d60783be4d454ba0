#include "Runtime/UI/RectTransform.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteRenderer.h"
#include "Runtime/Transfer/Transfer.h"

namespace UI {

template <class Kind> void RectTransform::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_AnchorMin, "m_AnchorMin");
    transfer.Transfer(m_AnchorMax, "m_AnchorMax");
    transfer.Transfer(m_AnchoredPosition, "m_AnchoredPosition");
    transfer.Transfer(m_SizeDelta, "m_SizeDelta");
    transfer.Transfer(m_Pivot, "m_Pivot");
}
IMPLEMENT_TRANSFER(RectTransform)

void RectTransform::ResetToDefaults() {
    Super::ResetToDefaults();
    m_AnchorMin = m_AnchorMax = m_Pivot = kCenter;
    m_AnchoredPosition = {};
    m_SizeDelta = kDefaultSize;
}

void RectTransform::ResetFromContext() {
    const auto* renderer =
        static_cast<SpriteRenderer*>(GetGameObject()->FindComponentOfExactClass(SpriteRenderer::kClassID));
    if (!renderer) return;
    const Sprite* sprite = renderer->GetSprite();
    if (!sprite) return SetSizeDelta({1, 1});
    const Vector2f size = Vector2f{sprite->GetRect().width, sprite->GetRect().height} / sprite->GetPixelsToUnits();
    const Vector3f corner = sprite->GetBounds().GetMin();
    SetSizeDelta(size);
    if (size.x != 0 && size.y != 0) SetPivot({-corner.x / size.x, -corner.y / size.y});
}

void RectTransform::TakePlaceOf(Transform& old) {
    Super::TakePlaceOf(old);
    m_AnchoredPosition = m_PlacedPosition = {m_LocalPosition.x, m_LocalPosition.y};
}

void RectTransform::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateAndNotify();
    SendReapplyDrivenProperties();
}

void RectTransform::Deactivate(DeactivateMode mode) {
    if (mode == DeactivateMode::ComponentDestroyed) SendMessageToHierarchy(kOnRectTransformRemoved());
    SendReapplyDrivenProperties();
}

void RectTransform::SendReapplyDrivenProperties() {
    if (!IScripting::installed || IsDestroyed()) return;
    ScriptingInvocation("UlmarEngine.RectTransform", "SendReapplyDrivenProperties")
        .Push(GetManagedWrapperForObject(this))
        .InvokeDiscardingException();
}

// ---- placing

/// NaN equals NaN here. Otherwise a NaN from a damaged file would count as changed whenever it is set, and scripts that
/// answer a change by setting the value again would recurse without end.
static bool IsSame(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }

static bool CompareApproximately(float a, float b) {
    if (IsSame(a, b)) return true;
    constexpr float kRelativeTolerance = 1e-6f, kLeastTolerance = 8e-5f;
    return std::abs(b - a) < std::max(kRelativeTolerance * std::max(std::abs(a), std::abs(b)), kLeastTolerance);
}

void RectTransform::Change(Vector2f& field, const Vector2f& value) {
    if (CompareApproximately(field.x, value.x) && CompareApproximately(field.y, value.y)) return;
    field = value;
    UpdateAndNotify();
}

const Rectf& RectTransform::GetRect() {
    if (m_CachedRect == Rectf()) UpdateRectTransform();
    return m_CachedRect;
}

Rectf RectTransform::GetParentRect() const {
    auto* parent = DynamicCast<RectTransform>(GetParent());
    return parent ? parent->GetRect() : Rectf();
}

/// Where the pivot lies, in the parent's space, for an anchored position of 0.
Vector2f RectTransform::CalculateAnchorReferencePoint(const Rectf& parent) const {
    const Vector2f fraction = m_AnchorMin + Scale(m_AnchorMax - m_AnchorMin, m_Pivot);
    return {parent.x + parent.width * fraction.x, parent.y + parent.height * fraction.y};
}

Vector2f RectTransform::CalculateSize(const Rectf& parent) const {
    return Scale(Vector2f{parent.width, parent.height}, m_AnchorMax - m_AnchorMin) + m_SizeDelta;
}

// The rectangle is computed without the position, so that moving an element never resizes it by rounding.
bool RectTransform::UpdateRectTransform() {
    const Rectf parent = GetParentRect();
    const Vector2f size = CalculateSize(parent);
    const Rectf rect{-size.x * m_Pivot.x, -size.y * m_Pivot.y, size.x, size.y};
    const bool isResized = std::exchange(m_CachedRect, rect) != rect;

    m_PlacedPosition = CalculateAnchorReferencePoint(parent) + m_AnchoredPosition;
    if (IsSame(m_LocalPosition.x, m_PlacedPosition.x) && IsSame(m_LocalPosition.y, m_PlacedPosition.y))
        return isResized;
    m_LocalPosition = {m_PlacedPosition.x, m_PlacedPosition.y, m_LocalPosition.z};
    NotifyTransformChange(kPositionChanged | kByRectTransform);
    return isResized;
}

void RectTransform::UpdateAndNotify() {
    if (!UpdateRectTransform()) return;
    TempVector<RectTransform*> children; // a copy, as scripts that hear of the change may move and destroy children
    for (Transform* child : m_Children)
        if (auto* rect = DynamicCast<RectTransform>(child)) children.push_back(rect);
    for (RectTransform* child : children)
        if (!child->IsDestroyed() && child->GetParent() == this) child->UpdateAndNotify();
    if (!IsDestroyed()) SendMessageToGameObject(kOnRectTransformDimensionsChange());
}

void RectTransform::OnTransformChanged(int changes) {
    if (changes & kParentChanged) return UpdateAndNotify();
    if ((changes & (kPositionChanged | kByRectTransform | kSiblingOrderChanged)) != kPositionChanged) return;
    const Vector2f position{m_LocalPosition.x, m_LocalPosition.y};
    if (position != m_PlacedPosition) SetAnchoredPosition(position - CalculateAnchorReferencePoint(GetParentRect()));
}

// Sends nothing, as the notification of the new parent is yet to come. Scripts may place the element as they hear it.
void RectTransform::RestoreAfterReparent(const RectAndWorldPosition& before) {
    const Rectf parent = GetParentRect();
    const Vector2f size = CalculateSize(parent);
    m_SizeDelta += Vector2f{before.rect.width, before.rect.height} - size;
    const Vector3f local = GetParent() ? GetParent()->InverseTransformPoint(before.position) : before.position;
    m_AnchoredPosition = Vector2f{local.x, local.y} - CalculateAnchorReferencePoint(parent);
}

} // namespace UI
