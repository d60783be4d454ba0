#include "Toolkit/Layout/UIAnchor.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Core/WholeUnits.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIAnchor::Describe(Description<UIAnchor>& type) {
    type.Class<ContainerFollower>("UIAnchor", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Anchor"});
    type.Field<Ref<Camera>>("uiCamera", &UIAnchor::uiCamera);
    type.Field<Ref<GameObject>>("container", &UIAnchor::container);
    type.Field("side", &UIAnchor::side);
    type.Field<bool>("runOnlyOnce", &UIAnchor::runOnlyOnce);
    type.Field("relativeOffset", &UIAnchor::relativeOffset);
    type.Field("pixelOffset", &UIAnchor::pixelOffset);
    type.Field<Ref<UIWidget>>("widgetContainer", &UIAnchor::widgetContainer, SerializeField(), HideInInspector());
}

bool UIAnchor::IsFree() const { return !mAnim || !mAnim->enabled() || !mAnim->isPlaying(); }

void UIAnchor::Follow() {
    if (container)
        PlaceInContainer();
    else
        PlaceOnScreen();
}

static Vector2 GetFractions(UIAnchor::Side side) {
    using enum UIAnchor::Side;
    switch (side) {
    case Left: return {0, 0.5f};
    case TopLeft: return {0, 1};
    case Top: return {0.5f, 1};
    case TopRight: return {1, 1};
    case Right: return {1, 0.5f};
    case BottomRight: return {1, 0};
    case Bottom: return {0.5f, 0};
    case Center: return {0.5f, 0.5f};
    default: return {0, 0};
    }
}

Vector3 UIAnchor::GetPoint() const {
    return mRect.position() + Vector2::Scale(GetFractions(side) + relativeOffset, mRect.size()) + pixelOffset;
}

void UIAnchor::MoveTo(Vector3 point, bool onWholeUnits) {
    if (const Ref<Transform> parent = mTrans->parent()) {
        point = parent->InverseTransformPoint(point);
        if (onWholeUnits) point = ToWholeUnits(point);
    }
    if (mTrans->localPosition() != point) mTrans->SetLocalPosition(point);
}

void UIAnchor::PlaceInContainer() {
    Ref<Transform> space = container->transform()->parent();
    mRect = GetContainerRect(space);
    if (container->GetComponent<UIPanel>()) space = container->transform();

    Vector3 point = BrixTools::Round(GetPoint());
    if (space) point = space->TransformPoint(point);
    MoveTo({point.x, point.y, mTrans->position().z}, false);
}

void UIAnchor::PlaceOnScreen() {
    mRect = uiCamera->pixelRect();
    const bool isFlat = uiCamera->orthographic();
    Vector3 point = isFlat ? BrixTools::Round(GetPoint()) : GetPoint();
    point.z = uiCamera->WorldToScreenPoint(mTrans->position()).z;
    MoveTo(uiCamera->ScreenToWorldPoint(point), isFlat);
}

} // namespace UlmarEngine::Brix
