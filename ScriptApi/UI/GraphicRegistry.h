#pragma once
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/Utilities/IndexedSet.h"

namespace UlmarEngine::UI {

/// The enabled graphics of each canvas, for its raycaster. A null canvas has none.
class GraphicRegistry {
public:
    static void RegisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic);
    static void UnregisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic);
    /// In no particular order; valid until a graphic comes or goes.
    static const List<Ref<Graphic>>& GetGraphicsForCanvas(const Ref<Canvas>& canvas);

private:
    static void ForgetDestroyedCanvases();

    friend class Graphic; // empties it when the engine ends
    static inline Dictionary<Ref<Canvas>, Collections::IndexedSet<Ref<Graphic>>> s_Graphics;
};

} // namespace UlmarEngine::UI
