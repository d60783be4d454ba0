#include "ScriptApi/UI/GraphicRegistry.h"
#include "ScriptApi/UI/Utilities/ListPool.h"

namespace UlmarEngine::UI {

void GraphicRegistry::RegisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic) {
    if (!canvas) return;
    const bool isNew = !s_Graphics.ContainsKey(canvas);
    if (isNew) s_Graphics.Add(canvas, {});
    s_Graphics[canvas].Add(graphic);
    if (isNew) ForgetDestroyedCanvases(); // otherwise the canvases of past levels would pile up
}

/// Graphics that outlive their canvas are registered with the canvas above, which draws them from then on.
void GraphicRegistry::ForgetDestroyedCanvases() {
    const PooledList<Ref<Graphic>> orphans;
    for (auto [canvas, graphics] : s_Graphics) {
        if (canvas) continue;
        orphans->AddRange(graphics.AsList());
        s_Graphics.Remove(Ref(canvas));
    }
    for (const Ref<Graphic>& graphic : orphans)
        if (graphic && graphic->IsActive()) RegisterGraphicForCanvas(graphic->canvas(), graphic);
}

void GraphicRegistry::UnregisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic) {
    if (auto* graphics = canvas ? s_Graphics.Find(canvas) : nullptr) graphics->Remove(graphic);
}

const List<Ref<Graphic>>& GraphicRegistry::GetGraphicsForCanvas(const Ref<Canvas>& canvas) {
    static const List<Ref<Graphic>> s_EmptyList;
    ForgetDestroyedCanvases();
    const auto* graphics = canvas ? s_Graphics.Find(canvas) : nullptr;
    return graphics ? graphics->AsList() : s_EmptyList;
}

} // namespace UlmarEngine::UI
