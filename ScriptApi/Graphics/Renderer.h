#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// Makes its game object visible.
class Renderer : public Component {
public:
    static void Describe(Description<Renderer>& type);

    Ref<Material> material() const;       ///< a copy of the first one for this renderer alone, made on first use
    Ref<Material> sharedMaterial() const; ///< the first one as others may use it too, or null
    void SetSharedMaterials(const Array<Ref<Material>>& materials);
    int32_t sortingLayerID() const;
    int32_t sortingLayerValue() const; ///< the layer's place in the order of drawing
    int32_t sortingOrder() const;      ///< within the layer; the engine keeps 16 bits
    void SetSortingOrder(int32_t order);
};

} // namespace UlmarEngine
