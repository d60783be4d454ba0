/*
 * Lets a graphic be clipped by the masks above it. Events that may change those masks only set
 * m_ShouldRecalculate; the parents are searched when the material is next requested. The number of
 * mask levels found selects a stencil material, which is obtained from StencilMaterial and
 * returned to it when the material becomes dirty or the graphic is disabled.
 */
#include "ScriptApi/UI/MaskableGraphic.h"
#include "ScriptApi/UI/StencilMaterial.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"

namespace UlmarEngine::UI {

// Each level of nested masks takes one bit.
static constexpr int32_t kStencilBits = 8;

void MaskableGraphic::Describe(Description<MaskableGraphic>& type) {
    type.Class<Graphic>("UlmarEngine.UI.MaskableGraphic");
    type.Implements<IMaskable>();
    type.ResetStatics([] { StencilMaterial::m_List = {}; });
    type.Property("maskable", &MaskableGraphic::maskable, &MaskableGraphic::SetMaskable);
}

void MaskableGraphic::OnEnable() {
    Graphic::OnEnable();
    m_ShouldRecalculate = true;
}
void MaskableGraphic::OnDisable() {
    Graphic::OnDisable();
    ClearMaskMaterial();
}
void MaskableGraphic::OnTransformParentChanged() {
    Graphic::OnTransformParentChanged();
    m_ShouldRecalculate = true;
}
void MaskableGraphic::OnCanvasHierarchyChanged() {
    Graphic::OnCanvasHierarchyChanged();
    // A change that leaves the drawing root the same doesn't start a recount here.
    if (GetDrawingRoot() != m_DrawingRoot) ParentMaskStateChanged();
}
void MaskableGraphic::ParentMaskStateChanged() {
    m_ShouldRecalculate = true;
    SetMaterialDirty();
}

void MaskableGraphic::SetMaskable(bool maskable) {
    if (std::exchange(m_Maskable, maskable) != maskable) SetMaterialDirty();
}
void MaskableGraphic::SetMaterialDirty() {
    Graphic::SetMaterialDirty();
    ClearMaskMaterial();
}
// The member is emptied in the same step, so a material obtained by Add is given back only once.
void MaskableGraphic::ClearMaskMaterial() { StencilMaterial::Remove(std::exchange(m_MaskMaterial, nullptr)); }

void MaskableGraphic::UpdateInternalState() {
    if (!std::exchange(m_ShouldRecalculate, false)) return;
    m_StencilValue = 0;
    m_IncludeForMasking = false;
    m_DrawingRoot = GetDrawingRoot();
    // The climb includes the drawing root and ends there. Masks further up don't count.
    auto getParent = [&](const Ref<Transform>& t) { return t == m_DrawingRoot ? nullptr : t->parent(); };
    for (Ref<Transform> t = getParent(transform()); t; t = getParent(t)) {
        bool isMasking = false;
        ForEachComponent<IMask>(*t, [&](const IMask& mask) {
            // Set even if the mask reports itself as not enabled; only the depth depends on
            // MaskEnabled.
            m_IncludeForMasking = m_Maskable;
            isMasking |= mask.MaskEnabled();
        });
        // Several masks on one object count as a single level.
        if (isMasking && m_StencilValue < kStencilBits) ++m_StencilValue;
    }
}

Ref<Material> MaskableGraphic::material() {
    UpdateInternalState();
    if (!m_IncludeForMasking) return Graphic::material();
    // Sets one bit per level: a depth of 2 gives (1 << 2) - 1 = 3, the full 8 levels give 255, and
    // 0 gives 0.
    if (!m_MaskMaterial) m_MaskMaterial = StencilMaterial::Add(Graphic::material(), (1 << m_StencilValue) - 1);
    // Falls back to the unmasked material if Add returned none.
    return m_MaskMaterial ? m_MaskMaterial : Graphic::material();
}

} // namespace UlmarEngine::UI
