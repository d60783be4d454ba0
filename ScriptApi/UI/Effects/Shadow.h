#pragma once
#include "ScriptApi/UI/Effects/BaseVertexEffect.h"

namespace UlmarEngine::UI {

/// Draws an offset, single-coloured copy of the graphic underneath it.
class Shadow : public BaseVertexEffect {
public:
    static void Describe(Description<Shadow>& type);

    Color effectColor() const { return m_EffectColor; }
    void SetEffectColor(const Color& color);
    Vector2 effectDistance() const { return m_EffectDistance; } ///< in the graphic's local units
    void SetEffectDistance(const Vector2& distance);
    /// Multiplies the shadow's alpha by that of the graphic's vertices.
    bool useGraphicAlpha() const { return m_UseGraphicAlpha; }
    void SetUseGraphicAlpha(bool use);
    void ModifyVertices(List<UIVertex>& verts) override;

protected:
    /// Turns the vertices from `start` to `end` into the shadow, and appends a copy of the originals, drawn on top.
    void ApplyShadow(List<UIVertex>& verts, Color32 color, int start, int end, float x, float y) const;

private:
    Color m_EffectColor{0, 0, 0, 0.5f};
    Vector2 m_EffectDistance{1, -1};
    bool m_UseGraphicAlpha = true;
};

} // namespace UlmarEngine::UI
