#include "ScriptApi/UI/GraphicRegistry.h"

namespace UlmarEngine::UI {

void GraphicRegistry::RegisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic) {
    if (!canvas) return;
    if (!s_Graphics.ContainsKey(canvas)) {
        for (auto [known, graphics] : s_Graphics) // or every level would leave its canvases here
            if (!known) s_Graphics.Remove(Ref(known));
        s_Graphics.Add(canvas, {});
    }
    s_Graphics[canvas].Add(graphic);
}

void GraphicRegistry::UnregisterGraphicForCanvas(const Ref<Canvas>& canvas, const Ref<Graphic>& graphic) {
    if (auto* graphics = canvas ? s_Graphics.Find(canvas) : nullptr) graphics->Remove(graphic);
}

const List<Ref<Graphic>>& GraphicRegistry::GetGraphicsForCanvas(const Ref<Canvas>& canvas) {
    static const List<Ref<Graphic>> s_EmptyList;
    const auto* graphics = canvas ? s_Graphics.Find(canvas) : nullptr;
    return graphics ? graphics->AsList() : s_EmptyList;
}

} // namespace UlmarEngine::UI
