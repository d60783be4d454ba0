/*
 * Passes a renderer's materials and sorting values on to engine functions bound by name.
 * material() and sharedMaterial() go to separate functions, because asking for the renderer's own
 * copy may create one. The setter takes a whole array, while both getters give a single material.
 */
#include "ScriptApi/Graphics/Renderer.h"

namespace UlmarEngine {
namespace {
Native<Ref<Material>(const Renderer*)> getRendererMaterial{"UlmarEngine.Renderer::get_material"};
Native<Ref<Material>(const Renderer*)> getSharedMaterial{"UlmarEngine.Renderer::get_sharedMaterial"};
Native<void(Renderer*, const Array<Ref<Material>>&)> setSharedMaterials{"UlmarEngine.Renderer::set_sharedMaterials"};
Native<int32_t(const Renderer*)> getSortingLayerID{"UlmarEngine.Renderer::get_sortingLayerID"};
Native<int32_t(const Renderer*)> getSortingLayerValue{"UlmarEngine.Renderer::get_sortingLayerValue"};
Native<int32_t(const Renderer*)> getRendererSortingOrder{"UlmarEngine.Renderer::get_sortingOrder"};
Native<void(Renderer*, int32_t)> setSortingOrder{"UlmarEngine.Renderer::set_sortingOrder"};
} // namespace

void Renderer::Describe(Description<Renderer>& type) {
    type.Class<Component>("UlmarEngine.Renderer");
    type.Property("material", &Renderer::material);
    type.Property("sharedMaterial", &Renderer::sharedMaterial);
    // The null getter leaves this property write-only.
    type.Property("sharedMaterials", nullptr, &Renderer::SetSharedMaterials);
    type.Property("sortingLayerID", &Renderer::sortingLayerID);
    // sortingLayerValue() has no entry in this description, unlike the other two sorting values.
    type.Property("sortingOrder", &Renderer::sortingOrder, &Renderer::SetSortingOrder);
}

Ref<Material> Renderer::material() const { return getRendererMaterial(this); }
Ref<Material> Renderer::sharedMaterial() const { return getSharedMaterial(this); }
void Renderer::SetSharedMaterials(const Array<Ref<Material>>& materials) { setSharedMaterials(this, materials); }
int32_t Renderer::sortingLayerID() const { return getSortingLayerID(this); }
int32_t Renderer::sortingLayerValue() const { return getSortingLayerValue(this); }
int32_t Renderer::sortingOrder() const { return getRendererSortingOrder(this); }
// The order isn't clamped here: 70000 doesn't fit the 16 bits that the engine keeps, so
// sortingOrder() can't give it back.
void Renderer::SetSortingOrder(int32_t order) { setSortingOrder(this, order); }

} // namespace UlmarEngine
