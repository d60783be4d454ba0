/*
 * Finds the rectangle from which a changed layout must be redone, queues it, and later
 * recalculates everything below it. MarkLayoutForRebuild climbs through the parents and registers
 * a rebuilder with CanvasUpdateRegistry. Rebuild then walks the tree four times: it calculates and
 * sets the horizontal axis, then the vertical one. Calculation goes from the leaves up, because a
 * group adds up its children, while control goes from the root down, because children are placed
 * within the final size of their parent.
 */
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"

namespace UlmarEngine::UI {

namespace {
// Leaves out disabled behaviours, so a disabled group neither extends the chain of layout groups
// nor takes part in a pass.
struct EnabledComponents : PooledComponents {
    EnabledComponents(const RectTransform& rect, const Type& type) : PooledComponents(rect, type) {
        StripDisabledBehavioursFromList(**this);
    }
};

bool ValidLayoutGroup(const Ref<RectTransform>& parent) {
    return parent && !EnabledComponents(*parent, TypeOf<ILayoutGroup>())->empty();
}
bool ValidController(const RectTransform& rect) {
    return !EnabledComponents(rect, TypeOf<ILayoutController>())->empty();
}

/// Calculates sizes, children before parents. It doesn't descend below a rectangle without a layout element.
void PerformLayoutCalculation(const Ref<RectTransform>& rect, void (ILayoutElement::*action)()) {
    if (!rect) return;
    const EnabledComponents elements(*rect, TypeOf<ILayoutElement>());
    if (elements->empty()) return;
    // The rectangle is tested again in each round and the child count is read anew, since the
    // calls below run component code that may destroy objects.
    for (int32_t i = 0; rect && i < rect->childCount(); ++i)
        PerformLayoutCalculation(rect->GetChild(i).As<RectTransform>(), action);
    elements.ForEach<ILayoutElement>([&](ILayoutElement& element) { (element.*action)(); });
}

/// Sets sizes and positions, parents before children. It doesn't descend below a rectangle without a controller.
void PerformLayoutControl(const Ref<RectTransform>& rect, void (ILayoutController::*action)()) {
    if (!rect) return;
    const EnabledComponents controllers(*rect, TypeOf<ILayoutController>());
    if (controllers->empty()) return;
    // Self controllers go first, as a group on the same object reads the size of the rectangle to
    // place its children.
    for (bool ofItself : {true, false})
        controllers.ForEach<ILayoutController>([&](ILayoutController& controller) {
            if (bool(dynamic_cast<ILayoutSelfController*>(&controller)) == ofItself) (controller.*action)();
        });
    for (int32_t i = 0; rect && i < rect->childCount(); ++i)
        PerformLayoutControl(rect->GetChild(i).As<RectTransform>(), action);
}
} // namespace

void LayoutRebuilder::Describe(Description<LayoutRebuilder>& type) {
    type.Class<ScriptObject>("UlmarEngine.UI.LayoutRebuilder");
    type.Implements<ICanvasElement>();
    type.ResetStatics([] { s_FollowsDrivenProperties = false; });
}

// The controller must not be null. Its hash is stored so that it stays the same after the
// rectangle is destroyed.
LayoutRebuilder::LayoutRebuilder(const Ref<RectTransform>& controller)
    : m_ToRebuild(controller),
      m_CachedHashFromTransform(controller->GetHashCode()) {}

void LayoutRebuilder::MarkLayoutForRebuild(const Ref<RectTransform>& rect) {
    // Subscribes once, on the first call, so that reapplied driven properties also queue a
    // rebuild.
    if (!std::exchange(s_FollowsDrivenProperties, true))
        RectTransform::reapplyDrivenProperties += &MarkLayoutForRebuild;
    if (!rect) return;

    Ref<RectTransform> layoutRoot = rect, parent = rect->parent().As<RectTransform>();
    // If a rectangle lies in group A, A in group B, and B in a plain panel, B becomes the root. A
    // group above the panel isn't reached, because the panel breaks the chain.
    while (ValidLayoutGroup(parent)) {
        layoutRoot = parent;
        parent = parent->parent().As<RectTransform>();
    }
    // Without a group above or a controller of its own, nothing would set sizes here.
    if (layoutRoot == rect && !ValidController(*rect)) return;
    CanvasUpdateRegistry::RegisterCanvasElementForLayoutRebuild(New<LayoutRebuilder>(layoutRoot));
}

void LayoutRebuilder::Rebuild(CanvasUpdate executing) {
    if (executing != CanvasUpdate::Layout) return;
    // This step has to be first: in layout groups it also collects the children that the later
    // steps work on.
    PerformLayoutCalculation(m_ToRebuild, &ILayoutElement::CalculateLayoutInputHorizontal);
    PerformLayoutControl(m_ToRebuild, &ILayoutController::SetLayoutHorizontal);
    PerformLayoutCalculation(m_ToRebuild, &ILayoutElement::CalculateLayoutInputVertical);
    PerformLayoutControl(m_ToRebuild, &ILayoutController::SetLayoutVertical);
}

bool LayoutRebuilder::Equals(const ScriptObject* other) const {
    const auto* rebuilder = dynamic_cast<const LayoutRebuilder*>(other);
    return rebuilder && rebuilder->m_ToRebuild.Record() == m_ToRebuild.Record();
}

String LayoutRebuilder::ToString() const { return "The layout of " + (m_ToRebuild ? m_ToRebuild->ToString() : "null"); }

} // namespace UlmarEngine::UI
