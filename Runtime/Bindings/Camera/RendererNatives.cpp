#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "ScriptApi/Graphics/Renderer.h"

namespace Api = UlmarEngine;

namespace {
using MaterialRef = Script::Ref<Api::Material>;

MaterialRef GetMaterial(const Api::Renderer* self) {
    return Wrap<Api::Material>(Unwrap<Renderer>(self).GetInstantiatedMaterial(0));
}

MaterialRef GetSharedMaterial(const Api::Renderer* self) {
    const Renderer& renderer = Unwrap<Renderer>(self);
    return Wrap<Api::Material>(renderer.GetMaterialCount() ? renderer.GetMaterial(0).Deref() : nullptr);
}

void SetSharedMaterials(Api::Renderer* self, const Script::Array<MaterialRef>& materials) {
    Renderer& renderer = Unwrap<Renderer>(self);
    renderer.SetMaterialCount(materials.Count());
    for (int i = 0; i < materials.Count(); ++i) renderer.SetMaterialPPtr(i, Unwrap<Material>(materials[i]));
}

int32_t GetSortingLayerID(const Api::Renderer* self) { return Unwrap<Renderer>(self).GetSortingLayerID(); }
int32_t GetSortingLayerValue(const Api::Renderer* self) {
    return GetSortingKeyLayer(Unwrap<Renderer>(self).sortingKey);
}
int32_t GetSortingOrder(const Api::Renderer* self) { return Unwrap<Renderer>(self).GetSortingOrder(); }
void SetSortingOrder(Api::Renderer* self, int32_t order) { Unwrap<Renderer>(self).SetSortingOrder(int16_t(order)); }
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
