#include "Toolkit/Layout/ContainerFollower.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void ContainerFollower::Describe(Description<ContainerFollower>& type) {
    type.Class<ScriptBehaviour>("ContainerFollower");
    type.Method("Awake", &ContainerFollower::Awake);
    type.Method("Start", &ContainerFollower::Start);
    type.Method("Update", &ContainerFollower::Update);
    type.Method("OnDestroy", &ContainerFollower::OnDestroy);
}

void ContainerFollower::Awake() {
    mTrans = transform();
    mAnim = animation();
    UIRoot::AddScreenHandler({this, &ContainerFollower::ScreenSizeChanged});
}

void ContainerFollower::OnDestroy() { UIRoot::RemoveScreenHandler({this, &ContainerFollower::ScreenSizeChanged}); }

void ContainerFollower::ScreenSizeChanged() {
    if (mStarted && runOnlyOnce) Update();
}

void ContainerFollower::Start() {
    if (!container && widgetContainer) container = std::exchange(widgetContainer, nullptr)->gameObject();
    if (!uiCamera) uiCamera = BrixTools::FindCameraForLayer(gameObject()->layer());
    mRoot = BrixTools::FindInParents<UIRoot>(gameObject());
    Update();
    mStarted = true;
}

void ContainerFollower::Update() {
    if (!IsFree() || (!container && !uiCamera)) return;
    if (!BrixTools::HasSpace(mTrans->parent())) return SetEnabled(true); // waits for a window that grows from nothing
    Follow();
    if (runOnlyOnce && Application::isPlaying()) SetEnabled(false);
}

// --- The container

static Rect ToRect(const Bounds& bounds) { return {bounds.min().x, bounds.min().y, bounds.size().x, bounds.size().y}; }

static Rect GetVisibleArea(const UIPanel& panel, const Ref<UIRoot>& root) {
    Vector4 region = panel.finalClipRegion();
    if (panel.clipping() == UIPanel::Clipping::None && root) // the region is the screen in pixels: convert it to units
        region = region * (float(root->activeHeight()) / region.w);
    return {region.x - region.z * 0.5f, region.y - region.w * 0.5f, region.z, region.w};
}

Rect ContainerFollower::GetContainerRect(const Ref<Transform>& space) const {
    if (const Ref<UIRect> rect = container->GetComponent<UIRect>()) rect->Update(); // follows anchors of its own first
    if (const Ref<UIWidget> widget = container->GetComponent<UIWidget>()) return ToRect(widget->CalculateBounds(space));
    if (const Ref<UIPanel> panel = container->GetComponent<UIPanel>()) return GetVisibleArea(*panel, mRoot);
    const Ref<Transform> content = container->transform();
    return ToRect(BrixMath::CalculateRelativeWidgetBounds(space ? space : content, content));
}

} // namespace UlmarEngine::Brix
