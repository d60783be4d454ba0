#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "ScriptApi/Graphics/Renderer.h"

namespace {
using Self = UlmarEngine::Renderer;
using MaterialRef = Script::Ref<UlmarEngine::Material>;

MaterialRef GetMaterial(const Self* self) {
    return Wrap<UlmarEngine::Material>(Unwrap<Renderer>(self).GetInstantiatedMaterial(0));
}

MaterialRef GetSharedMaterial(const Self* self) {
    const Renderer& renderer = Unwrap<Renderer>(self);
    return Wrap<UlmarEngine::Material>(renderer.GetMaterialCount() ? renderer.GetMaterial(0).Deref() : nullptr);
}

void SetSharedMaterials(Self* self, const Script::Array<MaterialRef>& materials) {
    Renderer& renderer = Unwrap<Renderer>(self);
    renderer.SetMaterialCount(materials.Count());
    for (int i = 0; i < materials.Count(); ++i) renderer.SetMaterialPPtr(i, Unwrap<Material>(materials[i]));
}

int32_t GetSortingLayerID(const Self* self) { return Unwrap<Renderer>(self).GetSortingLayerID(); }
int32_t GetSortingLayerValue(const Self* self) { return GetSortingKeyLayer(Unwrap<Renderer>(self).sortingKey); }
int32_t GetSortingOrder(const Self* self) { return Unwrap<Renderer>(self).GetSortingOrder(); }
void SetSortingOrder(Self* self, int32_t order) { Unwrap<Renderer>(self).SetSortingOrder(int16_t(order)); }
} // namespace

void BindRendererNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Renderer::get_material", GetMaterial);
    binder.Bind("UlmarEngine.Renderer::get_sharedMaterial", GetSharedMaterial);
    binder.Bind("UlmarEngine.Renderer::set_sharedMaterials", SetSharedMaterials);
    binder.Bind("UlmarEngine.Renderer::get_sortingLayerID", GetSortingLayerID);
    binder.Bind("UlmarEngine.Renderer::get_sortingLayerValue", GetSortingLayerValue);
    binder.Bind("UlmarEngine.Renderer::get_sortingOrder", GetSortingOrder);
    binder.Bind("UlmarEngine.Renderer::set_sortingOrder", SetSortingOrder);
}
