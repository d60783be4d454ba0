#pragma once
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine::UI {

/// Reference-counted copies of materials that draw only where the stencil buffer has a certain value. Graphics with the
/// same material and the same number of masks above share a copy, so that they stay in one batch.
class StencilMaterial {
public:
    /// Returns a copy and adds a reference to it. Returns null if the stencil value is below 1 or, with a warning, if
    /// the shader has no property "_Stencil".
    static Ref<Material> Add(const Ref<Material>& baseMat, int32_t stencilID);
    static void Remove(const Ref<Material>& customMat); ///< releases a reference; the last one destroys the copy
    /// Returns a copy of its own that looks the same, keywords included, and isn't saved.
    static Ref<Material> Copy(const Ref<Material>& baseMat, const String& name);

private:
    friend class MaskableGraphic; // clears the list when the engine ends
    struct MatEntry {
        Ref<Material> baseMat, customMat;
        int32_t count, stencilID;
    };
    static inline List<MatEntry> m_List;
};

} // namespace UlmarEngine::UI
