#include "Runtime/Bindings/MeshRenderers/BindMeshRenderers.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Graphics/MeshRenderer.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Object/Transform.h"

namespace Api = UlmarEngine;

namespace {
using Self = Api::SkinnedMeshRenderer;
using MeshRef = Script::Ref<Api::Mesh>;
using Bones = Script::Array<Script::Ref<Api::Transform>>;

MeshRef GetFilterMesh(const Api::MeshFilter* self) {
    return Wrap<Api::Mesh>(&Unwrap<MeshFilter>(self).GetInstantiatedMesh());
}
void SetFilterMesh(Api::MeshFilter* self, const MeshRef& mesh) { Unwrap<MeshFilter>(self).SetMesh(Unwrap<Mesh>(mesh)); }

SkinnedMeshRenderer& Engine(const Self* self) { return Unwrap<SkinnedMeshRenderer>(self); }

MeshRef GetSharedMesh(const Self* self) { return Wrap<Api::Mesh>(Engine(self).GetMesh()); }
void SetSharedMesh(Self* self, const MeshRef& mesh) { Engine(self).SetMesh(Unwrap<Mesh>(mesh)); }
int32_t GetQuality(const Self* self) { return Engine(self).GetQuality(); }
void SetQuality(Self* self, int32_t quality) { Engine(self).SetQuality(quality); }
Api::Bounds GetLocalBounds(const Self* self) { return ToScript(Engine(self).GetLocalAABB()); }
void SetLocalBounds(Self* self, const Api::Bounds& bounds) { Engine(self).SetLocalAABB(ToEngine(bounds)); }
float GetWeight(const Self* self, int32_t index) { return Engine(self).GetBlendShapeWeight(index); }
void SetWeight(Self* self, int32_t index, float weight) { Engine(self).SetBlendShapeWeight(index, weight); }

Bones GetBones(const Self* self) {
    Bones bones;
    for (PPtr<Transform> bone : Engine(self).GetBones()) bones.push_back(Wrap<Api::Transform>(bone));
    return bones;
}
void SetBones(Self* self, const Bones& bones) {
    TempVector<PPtr<Transform>> transforms;
    for (const auto& bone : bones) transforms.push_back(Unwrap<Transform>(bone));
    Engine(self).SetBones(transforms);
}

void BindMeshRendererNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.MeshFilter::get_mesh", GetFilterMesh);
    binder.Bind("UlmarEngine.MeshFilter::set_mesh", SetFilterMesh);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::get_sharedMesh", GetSharedMesh);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::set_sharedMesh", SetSharedMesh);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::get_bones", GetBones);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::set_bones", SetBones);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::get_quality", GetQuality);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::set_quality", SetQuality);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::INTERNAL_get_localBounds", GetLocalBounds);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::INTERNAL_set_localBounds", SetLocalBounds);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::GetBlendShapeWeight", GetWeight);
    binder.Bind("UlmarEngine.SkinnedMeshRenderer::SetBlendShapeWeight", SetWeight);
}
} // namespace

void BindMeshRenderers() {
    Script::RegisterTypes<Api::MeshFilter, Api::MeshRenderer, Api::SkinnedMeshRenderer>();
    BindNatives(BindMeshRendererNatives);
}
