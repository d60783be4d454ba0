#include "Toolkit/Layout/ContainerRect.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

static Rect ToRect(const Bounds& bounds) { return {bounds.min().x, bounds.min().y, bounds.size().x, bounds.size().y}; }

static Rect GetVisibleArea(const UIPanel& panel, const Ref<UIRoot>& root) {
    Vector4 region = panel.finalClipRegion();
    if (panel.clipping() == UIPanel::Clipping::None && root) // the region is the screen in pixels: convert it to units
        region = region * (float(root->activeHeight()) / region.w);
    return {region.x - region.z * 0.5f, region.y - region.w * 0.5f, region.z, region.w};
}

Rect GetContainerRect(const Ref<GameObject>& container, const Ref<Transform>& space, const Ref<UIRoot>& root) {
    if (const Ref<UIRect> rect = container->GetComponent<UIRect>()) rect->Update(); // follows anchors of its own first
    if (const Ref<UIWidget> widget = container->GetComponent<UIWidget>()) return ToRect(widget->CalculateBounds(space));
    if (const Ref<UIPanel> panel = container->GetComponent<UIPanel>()) return GetVisibleArea(*panel, root);
    const Ref<Transform> content = container->transform();
    return ToRect(BrixMath::CalculateRelativeWidgetBounds(space ? space : content, content));
}

} // namespace UlmarEngine::Brix
