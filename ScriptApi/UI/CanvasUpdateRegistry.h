#pragma once
#include "ScriptApi/UI/ICanvasElement.h"
#include "ScriptApi/UI/Utilities/IndexedSet.h"

namespace UlmarEngine::UI {

/// Nothing in the user interface is rebuilt when it changes. It registers here, and once a frame, before the canvases
/// are drawn, all layouts are rebuilt and then all graphics. Every element finishes a stage before the next one begins.
///     CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(Ref(this));
class CanvasUpdateRegistry : public ScriptObject {
public:
    static void Describe(Description<CanvasUpdateRegistry>& type);
    static CanvasUpdateRegistry& instance(); ///< listens to the canvases from its first use on

    static void RegisterCanvasElementForLayoutRebuild(const Ref<ICanvasElement>& element);
    /// Refused with an error while graphics are being rebuilt.
    static void RegisterCanvasElementForGraphicRebuild(const Ref<ICanvasElement>& element);
    /// From both queues; refused with an error for the one that is being walked.
    static void UnRegisterCanvasElementForRebuild(const Ref<ICanvasElement>& element);
    static bool IsRebuildingLayout() { return instance().m_PerformingLayoutUpdate; }
    static bool IsRebuildingGraphics() { return instance().m_PerformingGraphicUpdate; }

private:
    using Queue = Collections::IndexedSet<Ref<ICanvasElement>>;
    void PerformUpdate();

    static inline Ref<CanvasUpdateRegistry> s_Instance;
    bool m_PerformingLayoutUpdate = false, m_PerformingGraphicUpdate = false;
    Queue m_LayoutRebuildQueue, m_GraphicRebuildQueue;
};

} // namespace UlmarEngine::UI
