#include "Toolkit/Layout/UIStretch.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Layout/ContainerRect.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIStretch::Describe(Description<UIStretch>& type) {
    type.Class<ScriptBehaviour>("UIStretch", ExecuteInEditMode(), AddComponentMenu{"Brix/UI/Stretch"});
    type.Field("uiCamera", &UIStretch::uiCamera);
    type.Field("container", &UIStretch::container);
    type.Field("style", &UIStretch::style);
    type.Field("runOnlyOnce", &UIStretch::runOnlyOnce);
    type.Field("relativeSize", &UIStretch::relativeSize);
    type.Field("initialSize", &UIStretch::initialSize);
    type.Field("borderPadding", &UIStretch::borderPadding);
    type.Field("widgetContainer", &UIStretch::widgetContainer, SerializeField(), HideInInspector());
    type.Method("Awake", &UIStretch::Awake);
    type.Method("Start", &UIStretch::Start);
    type.Method("Update", &UIStretch::Update);
    type.Method("OnDestroy", &UIStretch::OnDestroy);
}

void UIStretch::Awake() {
    mAnim = animation();
    mTrans = transform();
    mWidget = GetComponent<UIWidget>();
    mSprite = GetComponent<UISprite>();
    mPanel = GetComponent<UIPanel>();
    UIRoot::AddScreenHandler({this, &UIStretch::ScreenSizeChanged});
}

void UIStretch::OnDestroy() { UIRoot::RemoveScreenHandler({this, &UIStretch::ScreenSizeChanged}); }

void UIStretch::ScreenSizeChanged() {
    if (mStarted && runOnlyOnce) Update();
}

void UIStretch::Start() {
    if (!container && widgetContainer) container = std::exchange(widgetContainer, nullptr)->gameObject();
    if (!uiCamera) uiCamera = BrixTools::FindCameraForLayer(gameObject()->layer());
    mRoot = BrixTools::FindInParents<UIRoot>(gameObject());
    Update();
    mStarted = true;
}

void UIStretch::Update() {
    if ((mAnim && mAnim->isPlaying()) || style == Style::None || (!container && !uiCamera)) return;
    if (!BrixTools::HasSpace(mTrans->parent())) return SetEnabled(true); // waits for a window that grows from nothing
    mRect = container ? GetContainerRect(container, mTrans->parent(), mRoot) : uiCamera->pixelRect();
    Vector2 room = mRect.size();
    if (!container && mRoot && mRoot->pixelSizeAdjustment() != 1 && room.y > 1) // convert pixels to units
        room = room * (float(mRoot->activeHeight()) / room.y);
    Apply(GetSizeIn(room));
    if (runOnlyOnce && Application::isPlaying()) SetEnabled(false);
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
