#pragma once
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::UI {

/// The stages of a canvas update: the first three walk the layout queue, the next two the graphic queue.
enum class CanvasUpdate { Prelayout, Layout, PostLayout, PreRender, LatePreRender, MaxUpdateValue };

/// Something that the CanvasUpdateRegistry rebuilds before the canvases are drawn.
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
