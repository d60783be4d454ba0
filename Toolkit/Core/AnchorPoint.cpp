#include "ScriptApi/Graphics/Camera.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIRect::AnchorPoint::Describe(Description<AnchorPoint>& type) {
    type.Struct("UIRect+AnchorPoint", Serializable());
    type.Field("target", &AnchorPoint::target);
    type.Field("relative", &AnchorPoint::relative);
    type.Field("absolute", &AnchorPoint::absolute);
}

void UIRect::AnchorPoint::Set(float newRelative, float newAbsolute) {
    relative = newRelative;
    absolute = BrixMath::RoundHalfUp(newAbsolute);
}

void UIRect::AnchorPoint::Set(const Ref<Transform>& newTarget, float newRelative, float newAbsolute) {
    target = newTarget;
    FindRect();
    Set(newRelative, newAbsolute);
}

void UIRect::AnchorPoint::FindRect() {
    rect = target ? target->GetComponent<UIRect>() : nullptr;
    FindCameraFor(*this);
}

void UIRect::AnchorPoint::SetToNearest(float rel0, float rel1, float rel2, float abs0, float abs1, float abs2) {
    const float distance0 = Mathf::Abs(abs0), distance1 = Mathf::Abs(abs1), distance2 = Mathf::Abs(abs2);
    if (distance0 < distance1 && distance0 < distance2)
        Set(rel0, abs0);
    else if (distance1 < distance0 && distance1 < distance2)
        Set(rel1, abs1);
    else
        Set(rel2, abs2);
}

/// The point of the target that the offset counts from.
static Vector2 GetOrigin(const UIRect::AnchorPoint& anchor, const Ref<Transform>& parent) {
    if (const std::optional<Sides> sides = anchor.GetSides(parent)) {
        const auto& [left, top, right, bottom] = *sides;
        return {BrixMath::Lerp(left.x, right.x, anchor.relative), BrixMath::Lerp(bottom.y, top.y, anchor.relative)};
    }
    const Vector3 position = anchor.target->position();
    return parent ? parent->InverseTransformPoint(position) : position;
}

void UIRect::AnchorPoint::SetHorizontal(const Ref<Transform>& parent, float localPos) {
    absolute = BrixMath::RoundHalfUp(localPos - GetOrigin(*this, parent).x);
}

void UIRect::AnchorPoint::SetVertical(const Ref<Transform>& parent, float localPos) {
    absolute = BrixMath::RoundHalfUp(localPos - GetOrigin(*this, parent).y);
}

std::optional<Sides> UIRect::AnchorPoint::GetSides(const Ref<Transform>& relativeTo) const {
    if (!target) return std::nullopt;
    const Ref<Camera> camera = rect ? nullptr : target->camera();
    if (!rect && !camera) return std::nullopt;
    return rect ? rect->GetSides(relativeTo) : BrixTools::GetSides(camera, relativeTo);
}

} // namespace UlmarEngine::Brix
