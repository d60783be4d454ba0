#pragma once
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/Utilities/IndexedSet.h"

namespace UlmarEngine::UI {

/// Lists the enabled graphics of each canvas, for its raycaster. For a null canvas, the functions do nothing.
class GraphicRegistry {
public:
    static void RegisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic);
    static void UnregisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic);
    /// The list is unordered, and valid until a graphic is added or removed.
    static const List<Ref<Graphic>>& GetGraphicsForCanvas(const Ref<Canvas>& canvas);

private:
    static void ForgetDestroyedCanvases();

    friend class Graphic; // clears it when the engine ends
    static inline Dictionary<Ref<Canvas>, Collections::IndexedSet<Ref<Graphic>>> s_Graphics;
};

} // namespace UlmarEngine::UI
