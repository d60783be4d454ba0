// How a canvas gets from the hierarchy below it to its batches. No script runs in here.
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/CanvasRenderer.h"
#include "Runtime/UI/CanvasSpace.h"
#include "Runtime/UI/RectTransform.h"
#include <algorithm>
#include <tuple>

namespace UI {

void Canvas::PrepareForRender() {
    if (m_RenderData.needsRebuildList) RebuildElementList();
    FlushDirtyRenderers();
    for (Canvas* nested : m_NestedCanvases) nested->PrepareForRender();
    UpdateNestedCanvasElements();
    if (std::exchange(m_RenderData.needsRebatch, false)) {
        const float alpha = GetCanvasAlpha();
        m_Batches.BuildBatches(std::span(m_RenderData.elements).first(alpha > 0 ? m_RenderData.elements.size() : 0),
                               alpha);
    }
}

void Canvas::FlushDirtyRenderers() {
    CanvasSpace space(GetTransform());
    m_RenderData.dirtyRenderers.ForEach([&](CanvasRenderer& renderer) { renderer.SyncToCanvas(space); });
}

// ---- the list

void Canvas::ClearElementList() {
    for (CanvasRenderer* renderer : m_RenderData.renderers)
        if (renderer) renderer->Unregister();
    m_RenderData.elements.clear();
    m_RenderData.renderers.clear();
}

void Canvas::RebuildElementList() {
    ClearElementList();
    for (Canvas* nested : m_NestedCanvases) nested->m_NestedOrder = -1;
    // A damaged file may have two canvases on one object: only the first lists elements.
    if (GetGameObject()->FindComponent<Canvas>() == this) ListElements(GetTransform(), false);
    OrderNestedCanvases();
    m_RenderData.needsRebuildList = false;
    m_RenderData.needsRebatch = true;

    int counter = 0;
    GetSortingRoot().AssignAbsoluteDepths(counter);
}

/// Depth first. Below a disabled canvas the renderers are hidden, but the canvases there are still nested in this one.
void Canvas::ListElements(const Transform& transform, bool isHidden) {
    const GameObject& gameObject = *transform.GetGameObject();
    if (auto* other = gameObject.FindComponent<Canvas>(); other && other != this) {
        if (other->IsActiveAndEnabled()) return ListNestedCanvas(*other);
        isHidden = true;
    }
    auto forEachRenderer = [&](auto call) {
        for (const GameObject::ComponentEntry& entry : gameObject.GetComponents())
            if (entry.classID == CanvasRenderer::kClassID && !isHidden)
                call(static_cast<CanvasRenderer&>(*entry.component));
    };
    forEachRenderer([&](CanvasRenderer& renderer) { renderer.RegisterInCanvas(*this); });
    for (size_t i = 0; i < transform.GetChildCount(); ++i) ListElements(*transform.GetChild(i), isHidden);
    forEachRenderer([](CanvasRenderer& renderer) {
        if (renderer.IsMask()) renderer.RegisterStencilPop();
    });
}

void Canvas::ListNestedCanvas(Canvas& nested) {
    if (!nested.m_IsNested || nested.m_ParentCanvas != this) return;
    nested.m_NestedOrder = int(m_RenderData.elements.size());
    m_RenderData.elements.emplace_back().nestedCanvas = &nested;
    m_RenderData.renderers.push_back(nullptr);
}

/// Hands the placeholders out to the nested canvases again, by their sorting layers and orders.
void Canvas::OrderNestedCanvases() {
    const bool hasLayers = GetRenderMode() != RenderMode::ScreenSpaceOverlay;
    std::ranges::sort(m_NestedCanvases, {}, [&](const Canvas* c) {
        return std::tuple(c->m_NestedOrder < 0, hasLayers ? c->m_CachedSortingLayerValue : 0, c->m_SortingOrder,
                          c->m_NestedOrder);
    });
    size_t next = 0;
    for (CanvasRenderElement& element : m_RenderData.elements) {
        if (!element.nestedCanvas) continue;
        element.nestedCanvas = m_NestedCanvases[next++];
        element.nestedCanvas->m_NestedOrder = int(&element - m_RenderData.elements.data());
    }
}

void Canvas::AssignAbsoluteDepths(int& counter) {
    if (m_RenderData.needsRebuildList) return; // a rebuild is pending, which numbers all elements again
    for (size_t i = 0; i < m_RenderData.elements.size(); ++i)
        if (Canvas* nested = m_RenderData.elements[i].nestedCanvas)
            nested->AssignAbsoluteDepths(counter);
        else
            m_RenderData.renderers[i]->NumberElement(int(i), counter++);
}

/// Bounds of the canvas's rectangle and of all that it draws, in its own space.
MinMaxAABB Canvas::GetCoveredBounds() const {
    const RectTransform* rectTransform = GetRectTransform();
    const Rectf rect = rectTransform ? rectTransform->GetCachedRect() : Rectf();
    const AABB box{{rect.x + rect.width / 2, rect.y + rect.height / 2, 0},
                   {std::abs(rect.width) / 2, std::abs(rect.height) / 2, 0}};
    MinMaxAABB bounds = MinMaxAABB::Combine(MinMaxAABB(box), m_Batches.GetBounds());
    CanvasSpace space(GetTransform());
    for (const Canvas* nested : m_NestedCanvases) bounds = MinMaxAABB::Combine(bounds, nested->GetBoundsIn(space));
    return bounds;
}
MinMaxAABB Canvas::GetBoundsIn(CanvasSpace& space) const {
    return MinMaxAABB(TransformAABB(AABB(GetCoveredBounds()), space.GetMatrixOf(GetTransform())));
}

/// A placeholder covers all that its canvas draws: when that moves, it may come to lie on other elements. Until the
/// next batching its bounds only grow, so that an animation in the nested canvas seldom causes one.
void Canvas::UpdateNestedCanvasElements() {
    const bool isBatchedAnyway = m_RenderData.needsRebatch;
    CanvasSpace space(GetTransform());
    for (const Canvas* nested : m_NestedCanvases) {
        if (nested->m_NestedOrder < 0) continue;
        MinMaxAABB& bounds = m_RenderData.elements[size_t(nested->m_NestedOrder)].bounds;
        MinMaxAABB covered = nested->GetBoundsIn(space);
        if (!isBatchedAnyway) covered = MinMaxAABB::Combine(bounds, covered);
        if (std::exchange(bounds, covered) != covered) m_RenderData.needsRebatch = true;
    }
}

} // namespace UI
