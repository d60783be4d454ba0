#include "Toolkit/Layout/UIStretch.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"

namespace UlmarEngine::Brix {

void UIStretch::Describe(Description<UIStretch>& type) {
    type.Class<ContainerFollower>("UIStretch", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Stretch"});
    type.Field<Ref<Camera>>("uiCamera", &UIStretch::uiCamera);
    type.Field<Ref<GameObject>>("container", &UIStretch::container);
    type.Field("style", &UIStretch::style);
    type.Field<bool>("runOnlyOnce", &UIStretch::runOnlyOnce);
    type.Field("relativeSize", &UIStretch::relativeSize);
    type.Field("initialSize", &UIStretch::initialSize);
    type.Field("borderPadding", &UIStretch::borderPadding);
    type.Field<Ref<UIWidget>>("widgetContainer", &UIStretch::widgetContainer, SerializeField(), HideInInspector());
}

void UIStretch::Awake() {
    ContainerFollower::Awake();
    mWidget = GetComponent<UIWidget>();
    mSprite = GetComponent<UISprite>();
    mPanel = GetComponent<UIPanel>();
}

bool UIStretch::IsFree() const { return style != Style::None && (!mAnim || !mAnim->isPlaying()); }

void UIStretch::Follow() {
    mRect = container ? GetContainerRect(mTrans->parent()) : uiCamera->pixelRect();
    Vector2 room = mRect.size();
    if (!container && mRoot && mRoot->pixelSizeAdjustment() != 1 && room.y > 1) // convert pixels to units
        room = room * (float(mRoot->activeHeight()) / room.y);
    Apply(GetSizeIn(room));
}

Vector2 UIStretch::GetSizeIn(const Vector2& room) const {
    if (style == Style::BasedOnHeight) return relativeSize * room.y;
    if (style != Style::FillKeepingRatio && style != Style::FitInternalKeepingRatio)
        return Vector2::Scale(relativeSize, room);

    const float ownRatio = initialSize.x / initialSize.y, roomRatio = room.x / room.y;
    const bool takesWidth = style == Style::FillKeepingRatio ? ownRatio < roomRatio : ownRatio > roomRatio;
    if (takesWidth) return {room.x, initialSize.y * room.x / initialSize.x};
    return {initialSize.x * room.y / initialSize.y, room.y};
}

void UIStretch::Apply(const Vector2& wholeSize) {
    const bool setsWidth = style != Style::Vertical, setsHeight = style != Style::Horizontal;
    const Vector2 size = wholeSize - borderPadding * (mSprite ? mSprite->pixelSize() : 1);
    Vector3 scale = Vector3::one();
    if (const Ref<UIWidget> widget = mSprite ? Ref<UIWidget>(mSprite) : mWidget) {
        if (setsWidth) widget->SetWidth(Mathf::RoundToInt(size.x));
        if (setsHeight) widget->SetHeight(Mathf::RoundToInt(size.y));
    } else if (mPanel) {
        const Vector4 region = mPanel->baseClipRegion();
        mPanel->SetBaseClipRegion({region.x, region.y, setsWidth ? size.x : region.z, setsHeight ? size.y : region.w});
    } else {
        scale = mTrans->localScale();
        if (setsWidth) scale.x = size.x;
        if (setsHeight) scale.y = size.y;
    }
    if (mTrans->localScale() != scale) mTrans->SetLocalScale(scale);
}

} // namespace UlmarEngine::Brix
