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
    void SetIsMask(bool isMask); ///< what is below it is drawn only where this is
    void SetMaterial(const Ref<Material>& material, const Ref<Texture>& texture);
    // More than 65535 vertices draw nothing, with a warning, and the list is emptied.
    void SetVertices(List<UIVertex>& vertices);
    void SetVertices(const Array<UIVertex>& vertices, int32_t size); ///< the first ones
    void Clear();
    int32_t absoluteDepth() const; ///< its place in the order of drawing; -1 when it isn't drawn

private:
    bool FitsBuffer(int32_t vertexCount) const;
};

} // namespace UlmarEngine
