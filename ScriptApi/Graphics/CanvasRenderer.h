#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/UIVertex.h"
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Draws one piece of a user interface on its canvas: quads of four vertices each.
class CanvasRenderer : public Component {
public:
    static void Describe(Description<CanvasRenderer>& type);

    Color GetColor() const;
    void SetColor(const Color& color);
    void SetIsMask(bool isMask); ///< children are drawn only where a mask is drawn
    void SetMaterial(const Ref<Material>& material, const Ref<Texture>& texture);
    // More than 65535 vertices draw nothing: a warning is logged, and the list is emptied.
    void SetVertices(List<UIVertex>& vertices);
    void SetVertices(const Array<UIVertex>& vertices, int32_t size); ///< takes the first `size` vertices
    void Clear();
    int32_t absoluteDepth() const; ///< position in the drawing order; -1 if not drawn

private:
    bool FitsBuffer(int32_t vertexCount) const;
};

} // namespace UlmarEngine
