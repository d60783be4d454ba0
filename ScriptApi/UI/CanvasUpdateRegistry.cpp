/*
 * Collects UI elements whose layout or graphic is out of date and rebuilds them when the canvases
 * are about to render. The static functions fill two queues of one shared registry, which
 * subscribes to the canvas event when it is created. PerformUpdate then empties the layout queue
 * before the graphic queue, and a flag for each tells the static functions which queue is in use
 * at the moment.
 */
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::UI {

namespace {
using Element = Ref<ICanvasElement>;

bool ObjectValidForUpdate(const Element& element) { return element && !element->IsDestroyed(); }

int ParentCount(const Ref<Transform>& child) {
    int count = 0;
    for (Ref<Transform> t = child ? child->parent() : nullptr; t; t = t->parent()) ++count;
    return count;
}
// Orders by depth in the hierarchy: an element with 1 ancestor against one with 3 gives -2, so the
// shallower one comes first.
int SortLayoutList(const Element& x, const Element& y) {
    return ParentCount(x->transform()) - ParentCount(y->transform());
}

void Refuse(const char* change, const Element& element, const char* queue) {
    Debug::LogError(
        Format("{0} can't be {1} the {2} rebuild queue while that is being rebuilt.", AnyRef(element), change, queue));
}

/// The queue may grow while it runs: an element that is added takes part from the current stage on.
void RunStages(const Collections::IndexedSet<Element>& queue, std::initializer_list<CanvasUpdate> stages) {
    for (CanvasUpdate stage : stages)
        for (int i = 0; i < queue.Count(); ++i) {
            // A copy, not a reference, since Rebuild may add to the queue while this element is
            // still in use. For the same reason Count() is read again on each pass.
            const Element element = queue[i];
            try {
                if (ObjectValidForUpdate(element)) element->Rebuild(stage);
            } catch (const std::exception& exception) {
                // The rebuild may have destroyed its own element before it threw, hence the second
                // check. Catching here lets the other elements go on and lets PerformUpdate lower
                // its flag; a flag left up would make later updates return at once.
                Debug::LogException(exception, ObjectValidForUpdate(element) ? element->transform() : nullptr);
            }
        }
}
} // namespace

void CanvasUpdateRegistry::Describe(Description<CanvasUpdateRegistry>& type) {
    type.Class<ScriptObject>("UlmarEngine.UI.CanvasUpdateRegistry");
    type.ResetStatics([] { s_Instance = nullptr; });
}

CanvasUpdateRegistry& CanvasUpdateRegistry::instance() {
    if (!s_Instance) {
        s_Instance = New<CanvasUpdateRegistry>();
        Canvas::willRenderCanvases += {&*s_Instance, &CanvasUpdateRegistry::PerformUpdate};
    }
    return *s_Instance;
}

void CanvasUpdateRegistry::RegisterCanvasElementForLayoutRebuild(const Element& element) {
    if (element) instance().m_LayoutRebuildQueue.Add(element);
}

void CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(const Element& element) {
    if (IsRebuildingGraphics()) return Refuse("added to", element, "graphic");
    if (element) instance().m_GraphicRebuildQueue.Add(element);
}

void CanvasUpdateRegistry::UnRegisterCanvasElementForRebuild(const Element& element) {
    if (!element) return;
    // RunStages walks a queue by index, so a removal in the middle of a run could make it skip an
    // element. The queues are judged apart: during a layout rebuild the element still leaves the
    // graphic queue.
    if (IsRebuildingLayout())
        Refuse("removed from", element, "layout");
    else
        instance().m_LayoutRebuildQueue.Remove(element);
    if (IsRebuildingGraphics())
        Refuse("removed from", element, "graphic");
    else
        instance().m_GraphicRebuildQueue.Remove(element);
}

void CanvasUpdateRegistry::PerformUpdate() {
    if (m_PerformingLayoutUpdate || m_PerformingGraphicUpdate) return; // a rebuild has forced an update of the canvases
    auto isGone = [](const Element& element) { return !ObjectValidForUpdate(element); };
    // Must come before the sort, because SortLayoutList asks each element for its transform
    // without checking it.
    m_LayoutRebuildQueue.RemoveAll(isGone);
    m_GraphicRebuildQueue.RemoveAll(isGone);
    m_LayoutRebuildQueue.Sort(SortLayoutList); // parents before children

    m_PerformingLayoutUpdate = true;
    RunStages(m_LayoutRebuildQueue, {CanvasUpdate::Prelayout, CanvasUpdate::Layout, CanvasUpdate::PostLayout});
    m_LayoutRebuildQueue.Clear();
    m_PerformingLayoutUpdate = false;

    // Graphics that were registered during the layout rebuild are handled here, in the same
    // update. A layout that is registered from now on stays queued until the next one.
    m_PerformingGraphicUpdate = true;
    RunStages(m_GraphicRebuildQueue, {CanvasUpdate::PreRender, CanvasUpdate::LatePreRender});
    m_GraphicRebuildQueue.Clear();
    m_PerformingGraphicUpdate = false;
}

} // namespace UlmarEngine::UI
