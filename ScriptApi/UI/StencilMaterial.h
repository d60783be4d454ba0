#pragma once
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine::UI {

/// Copies of materials that draw only where the stencil buffer holds a value. Graphics with the same material below
/// equally many masks share one copy, so that they stay in one batch.
class StencilMaterial {
public:
    /// Counts one more use. Null for an ID below 1, and with a warning for a shader that has no "_Stencil".
    static Ref<Material> Add(const Ref<Material>& baseMat, int32_t stencilID);
    static void Remove(const Ref<Material>& customMat); ///< the last use destroys it

private:
    friend class MaskableGraphic; // empties it when the engine ends
    struct MatEntry {
        Ref<Material> baseMat, customMat;
        int32_t count, stencilID;
    };
    static inline List<MatEntry> m_List;
};

} // namespace UlmarEngine::UI
