#pragma once
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/GraphicInterfaces.h"

namespace UlmarEngine::UI {

/// A graphic that the masks above it clip: it is then drawn with a copy of its material that tests their stencil bits.
class MaskableGraphic : public Graphic, public IMaskable {
public:
    static void Describe(Description<MaskableGraphic>& type);

    bool maskable() const { return m_Maskable; }
    void SetMaskable(bool maskable); ///< counts from the next time that it is enabled, moved, or a mask changes
    Ref<Material> material() override;
    void SetMaterialDirty() override;
    void ParentMaskStateChanged() override;

protected:
    MaskableGraphic() = default;
    void OnEnable() override;
    void OnDisable() override;
    void OnTransformParentChanged() override;

    Ref<Material> m_MaskMaterial; // of StencilMaterial, which counts this use
    bool m_IncludeForMasking = false;
    int32_t m_StencilValue = 0; // how many enabled masks are above it
    bool m_ShouldRecalculate = true;

private:
    void UpdateInternalState();
    void ClearMaskMaterial();

    bool m_Maskable = true;
};

} // namespace UlmarEngine::UI
