#pragma once
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/UI/CanvasRenderData.h"

class Material;
class Texture;

namespace UI {

class CanvasSpace;

/// Hands the quads of one UI element to the nearest canvas above it. Setters only note what changed; the canvas has it
/// copied into the elements just before it draws. An inactive renderer draws nothing, and keeps what it was given.
class CanvasRenderer : public Component {
    ENGINE_CLASS(CanvasRenderer, Component, 222)
public:
    const ColorRGBAf& GetColor() const { return m_Color; }
    void SetColor(const ColorRGBAf& color);
    void SetVertices(std::span<const UIVertex> vertices); // copies them; an incomplete last quad is left out
    std::span<const UIVertex> GetVertices() const { return m_Vertices; }
    void SetMaterial(const Material* material, const Texture* texture); // either may be null
    void Clear();                                                       // resets colour, vertices, material and texture

    /// A mask sets the next bit of the stencil buffer where it draws, and clears it again after its subtree. Its
    /// material's "_Stencil" holds the bits of the masks around it.
    bool IsMask() const { return m_IsMask; }
    void SetIsMask(bool isMask);

    /// Drawing order among the elements of its canvas and of all canvases nested with that; -1 while no canvas lists
    /// it.
    int GetAbsoluteDepth() const { return m_Canvas ? m_AbsoluteDepth : -1; }

    // Called by the canvas
    void RegisterInCanvas(Canvas& canvas); // appends this renderer's element
    void RegisterStencilPop();             // appends a mask's second element, after its subtree
    void Unregister();
    void NumberElement(int elementIndex, int absoluteDepth) {
        if (elementIndex == m_MainSlot) m_AbsoluteDepth = absoluteDepth;
    }
    void SyncToCanvas(CanvasSpace& space);

    void OnTransformChanged(int changes);
    void OnCanvasGroupChanged() { MarkDirty(kAlphaChanged); }
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode) override { MarkDirty(kVerticesChanged); }
    void ReleaseMainThreadResources() override;
    unsigned GetWantedMessagesMask() const override { return kWantsOnTransformChanged; }

private:
    enum Change : uint8_t {
        kMayHaveMoved = 1, // set too when only the canvas moved, which changes no element
        kVerticesChanged = 2,
        kColorChanged = 4,
        kAlphaChanged = 8,
        kMaterialChanged = 16,
        kAllChanged = 31
    };
    void MarkDirty(int changes);
    void InvalidateOwnList();
    void InvalidateListOfCanvasAbove();
    void UpdateStencilMaterials();

    static constexpr int kNoSlot = -1;
    ColorRGBAf m_Color{1, 1, 1, 1};
    Vector<UIVertex, MemLabel::Renderer> m_Vertices;
    MinMaxAABB m_LocalBounds;
    PPtr<Material> m_MaterialID{0}, m_StencilPushMaterialID{0}, m_StencilPopMaterialID{0};
    InstanceID m_TextureID = 0;
    uint8_t m_DirtyFlags = 0;
    bool m_IsMask = false;

    Canvas* m_Canvas = nullptr; // the canvas that lists this renderer; it calls Unregister before it goes
    int m_MainSlot = kNoSlot, m_PopSlot = kNoSlot; // indices into that canvas's elements
    int m_AbsoluteDepth = -1;
    MemberList<CanvasRenderer>::Node m_DirtyNode{this};
};

} // namespace UI
