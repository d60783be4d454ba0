#pragma once
#include "ScriptApi/UI/ICanvasElement.h"
#include "ScriptApi/UI/Utilities/IndexedSet.h"

namespace UlmarEngine::UI {

/// Queues of UI elements to rebuild. An element that changes registers here. Once a frame, before the canvases are
/// drawn, all layouts are rebuilt and then all graphics, stage by stage: every element finishes a stage before the next
/// one begins.
///     CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(Ref(this));
class CanvasUpdateRegistry : public ScriptObject {
public:
    static void Describe(Description<CanvasUpdateRegistry>& type);
    static CanvasUpdateRegistry& instance(); ///< created on first use

    static void RegisterCanvasElementForLayoutRebuild(const Ref<ICanvasElement>& element);
    /// Logs an error and does nothing while graphics are being rebuilt.
    static void RegisterCanvasElementForGraphicRebuild(const Ref<ICanvasElement>& element);
    /// Removes the element from both queues, except from one that is being rebuilt: that logs an error.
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
