#pragma once
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::UI {

/// Stages of a canvas update. The first three process the layout queue, the next two the graphic queue.
enum class CanvasUpdate { Prelayout, Layout, PostLayout, PreRender, LatePreRender, MaxUpdateValue };

/// An element that the CanvasUpdateRegistry can rebuild before the canvases are drawn.
class ICanvasElement {
public:
    static void Describe(Description<ICanvasElement>& type) { type.Struct("UlmarEngine.UI.ICanvasElement"); }
    virtual void Rebuild(CanvasUpdate executing) = 0;
    virtual Ref<Transform> transform() const = 0;
    virtual bool IsDestroyed() const = 0;

protected:
    ~ICanvasElement() = default;
};

} // namespace UlmarEngine::UI
