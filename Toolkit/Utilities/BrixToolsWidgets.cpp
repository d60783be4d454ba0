// The depths and colliders of widgets.
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr int kDepthLeap = 1000; // moves a depth past all others, before depths are renumbered

static int Shifted(int depth, int by) { return Saturated<int>(double(depth) + by); }

// Depths

int BrixTools::CalculateRaycastDepth(const Ref<GameObject>& go) {
    if (const Ref<UIWidget> own = go->GetComponent<UIWidget>()) return own->raycastDepth();
    const Array<Ref<UIWidget>> widgets = go->GetComponentsInChildren<UIWidget>();
    int depth = widgets.empty() ? 0 : INT32_MAX;
    for (const Ref<UIWidget>& w : widgets)
        if (w->enabled()) depth = std::min(depth, w->raycastDepth());
    return depth;
}

int BrixTools::CalculateNextDepth(const Ref<GameObject>& go, bool ignoreChildrenWithColliders) {
    if (!go) return 0;
    int depth = -1;
    for (const Ref<UIWidget>& w : go->GetComponentsInChildren<UIWidget>()) {
        if (ignoreChildrenWithColliders && w->cachedGameObject() != go && (w->collider() || w->collider2D())) continue;
        depth = std::max(depth, w->depth());
    }
    return Shifted(depth, 1);
}

BrixTools::DepthsAdjusted BrixTools::AdjustDepth(const Ref<GameObject>& go, int adjustment) {
    if (!go) return kNothing;
    if (go->GetComponent<UIPanel>()) {
        for (const Ref<UIPanel>& panel : go->GetComponentsInChildren<UIPanel>(true))
            panel->SetDepth(Shifted(panel->depth(), adjustment));
        return kPanels;
    }
    const Ref<UIPanel> panel = FindInParents<UIPanel>(go);
    if (!panel) return kNothing;
    for (const Ref<UIWidget>& w : go->GetComponentsInChildren<UIWidget>(true))
        if (UIPanel::Find(w->transform()) == panel) w->SetDepth(Shifted(w->depth(), adjustment));
    return kWidgets;
}

static void Leap(const Ref<GameObject>& go, int adjustment) {
    const BrixTools::DepthsAdjusted adjusted = BrixTools::AdjustDepth(go, adjustment);
    if (adjusted == BrixTools::kPanels) BrixTools::NormalizePanelDepths();
    if (adjusted == BrixTools::kWidgets) BrixTools::NormalizeWidgetDepths();
}

void BrixTools::BringForward(const Ref<GameObject>& go) { Leap(go, kDepthLeap); }
void BrixTools::PushBack(const Ref<GameObject>& go) { Leap(go, -kDepthLeap); }

/// Neighbours that shared a depth go on sharing one.
template <class T, class Compare> static void Renumber(List<Ref<T>> list, Compare compare) {
    if (list.empty()) return;
    list.Sort(compare);
    int oldDepth = list[0]->depth(), newDepth = 0;
    for (const Ref<T>& entry : list) {
        if (std::exchange(oldDepth, entry->depth()) != entry->depth()) ++newDepth;
        entry->SetDepth(newDepth);
    }
}

void BrixTools::NormalizeDepths() {
    NormalizeWidgetDepths();
    NormalizePanelDepths();
}

void BrixTools::NormalizeWidgetDepths() { NormalizeWidgetDepths(FindActive<UIWidget>()); }
void BrixTools::NormalizeWidgetDepths(const Ref<GameObject>& go) {
    NormalizeWidgetDepths(go->GetComponentsInChildren<UIWidget>());
}
void BrixTools::NormalizeWidgetDepths(List<Ref<UIWidget>> list) {
    Renumber(std::move(list), UIWidget::FullCompareFunc);
}
void BrixTools::NormalizePanelDepths() { Renumber<UIPanel>(FindActive<UIPanel>(), UIPanel::CompareFunc); }

// Colliders

void BrixTools::AddWidgetCollider(const Ref<GameObject>& go, bool considerInactive) {
    if (!go) return;
    if (!go->GetComponent<BoxCollider>() && go->GetComponent<Collider>()) return;
    if (!go->GetComponent<BoxCollider>() && !go->GetComponent<BoxCollider2D>()) {
        const Ref<UICamera> events = UICamera::FindCameraForLayer(go->layer());
        if (events && events->eventType >= UICamera::EventType::World_2D)
            go->AddComponent<BoxCollider2D>()->SetIsTrigger(true);
        else
            go->AddComponent<BoxCollider>()->SetIsTrigger(true);
        if (const Ref<UIWidget> w = go->GetComponent<UIWidget>()) w->autoResizeBoxCollider = true;
    }
    UpdateWidgetCollider(go, considerInactive);
}

void BrixTools::UpdateWidgetCollider(const Ref<GameObject>& go, bool considerInactive) {
    if (!go) return;
    if (const Ref<BoxCollider> box = go->GetComponent<BoxCollider>())
        UpdateWidgetCollider(box, considerInactive);
    else
        UpdateWidgetCollider(go->GetComponent<BoxCollider2D>(), considerInactive);
}

static Bounds GetColliderBounds(const Component& collider, bool considerInactive, bool heedsDrawRegion) {
    const Ref<UIWidget> w = collider.GetComponent<UIWidget>();
    if (!w) return BrixMath::CalculateRelativeWidgetBounds(collider.transform(), considerInactive);
    const bool isCropped = heedsDrawRegion && !w->drawRegion().Equals(Vector4{0, 0, 1, 1});
    const Corners corners = isCropped ? CornersOf(w->drawingDimensions()) : w->localCorners();
    return {Vector3::Lerp(corners[0], corners[2], 0.5f), corners[2] - corners[0]};
}

void BrixTools::UpdateWidgetCollider(const Ref<BoxCollider>& box, bool considerInactive) {
    if (!box) return;
    const Bounds bounds = GetColliderBounds(*box, considerInactive, true);
    box->SetCenter(bounds.center);
    box->SetSize({bounds.size().x, bounds.size().y, 0});
}

void BrixTools::UpdateWidgetCollider(const Ref<BoxCollider2D>& box, bool considerInactive) {
    if (!box) return;
    const Bounds bounds = GetColliderBounds(*box, considerInactive, false);
    box->SetCenter(bounds.center);
    box->SetSize(bounds.size());
}

} // namespace UlmarEngine::Brix
