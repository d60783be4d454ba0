#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Makes its game object visible.
class Renderer : public Component {
public:
    static void Describe(Description<Renderer>& type);

    Ref<Material> material() const;       ///< this renderer's own copy of its first material, made on first use
    Ref<Material> sharedMaterial() const; ///< the first material, which other renderers may share; or null
    void SetSharedMaterials(const Array<Ref<Material>>& materials);
    int32_t sortingLayerID() const;
    int32_t sortingLayerValue() const; ///< the sorting layer's position in the drawing order
    int32_t sortingOrder() const;      ///< drawing order within the sorting layer; the engine keeps 16 bits
    void SetSortingOrder(int32_t order);
};

} // namespace UlmarEngine
