#pragma once
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/GraphicInterfaces.h"

namespace UlmarEngine::UI {

/// A graphic that can be clipped by masks above it, by way of a copy of its material that tests their stencil bits.
class MaskableGraphic : public Graphic, public IMaskable {
public:
    static void Describe(Description<MaskableGraphic>& type);

    bool maskable() const { return m_Maskable; }
    void SetMaskable(bool maskable); ///< takes effect when it is next enabled or reparented, or a mask changes
    Ref<Material> material() override;
    void SetMaterialDirty() override;
    void ParentMaskStateChanged() override;

protected:
    MaskableGraphic() = default;
    void OnEnable() override;
    void OnDisable() override;
    void OnTransformParentChanged() override;
    void OnCanvasHierarchyChanged() override;

    Ref<Material> m_MaskMaterial; // shared; released with StencilMaterial::Remove
    bool m_IncludeForMasking = false;
    int32_t m_StencilValue = 0; // number of enabled masks that clip this graphic
    bool m_ShouldRecalculate = true;

private:
    void UpdateInternalState();
    void ClearMaskMaterial();

    bool m_Maskable = true;
    Ref<Transform> m_DrawingRoot; // from when the masks were last counted
};

} // namespace UlmarEngine::UI
