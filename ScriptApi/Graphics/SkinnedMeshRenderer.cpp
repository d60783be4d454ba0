/*
 * Forwards a skinned renderer's mesh, bones, quality, bounds and blend shape weights to engine
 * functions bound by name. Nothing is stored on this side, so a getter asks the engine anew. Two
 * alias templates spell the plain getter and setter signatures; the weight functions take an index
 * as well and are written out.
 */
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine {
namespace {
template <class T> using SkinnedMeshRendererGetter = Native<T(const SkinnedMeshRenderer*)>;
// T is the whole parameter type, so setters of meshes, arrays and bounds name a const reference
// themselves, while the quality goes by value.
template <class T> using SkinnedMeshRendererSetter = Native<void(SkinnedMeshRenderer*, T)>;

SkinnedMeshRendererGetter<Ref<Mesh>> getSharedMesh{"UlmarEngine.SkinnedMeshRenderer::get_sharedMesh"};
SkinnedMeshRendererSetter<const Ref<Mesh>&> setSharedMesh{"UlmarEngine.SkinnedMeshRenderer::set_sharedMesh"};
SkinnedMeshRendererGetter<Array<Ref<Transform>>> getBones{"UlmarEngine.SkinnedMeshRenderer::get_bones"};
SkinnedMeshRendererSetter<const Array<Ref<Transform>>&> setBones{"UlmarEngine.SkinnedMeshRenderer::set_bones"};
// Quality crosses to the engine as a plain int32_t; the casts from and to SkinQuality are in
// quality() and SetQuality().
SkinnedMeshRendererGetter<int32_t> getQuality{"UlmarEngine.SkinnedMeshRenderer::get_quality"};
SkinnedMeshRendererSetter<int32_t> setQuality{"UlmarEngine.SkinnedMeshRenderer::set_quality"};
SkinnedMeshRendererGetter<Bounds> getLocalBounds{"UlmarEngine.SkinnedMeshRenderer::INTERNAL_get_localBounds"};
SkinnedMeshRendererSetter<const Bounds&> setLocalBounds{"UlmarEngine.SkinnedMeshRenderer::INTERNAL_set_localBounds"};
Native<float(const SkinnedMeshRenderer*, int32_t index)> getBlendShapeWeight{
    "UlmarEngine.SkinnedMeshRenderer::GetBlendShapeWeight"};
Native<void(SkinnedMeshRenderer*, int32_t index, float)> setBlendShapeWeight{
    "UlmarEngine.SkinnedMeshRenderer::SetBlendShapeWeight"};
} // namespace

void SkinnedMeshRenderer::Describe(Description<SkinnedMeshRenderer>& type) {
    type.Class<Renderer>("UlmarEngine.SkinnedMeshRenderer");
    type.Property("sharedMesh", &SkinnedMeshRenderer::sharedMesh, &SkinnedMeshRenderer::SetSharedMesh);
    type.Property("bones", &SkinnedMeshRenderer::bones, &SkinnedMeshRenderer::SetBones);
    type.Property("quality", &SkinnedMeshRenderer::quality, &SkinnedMeshRenderer::SetQuality);
    type.Property("localBounds", &SkinnedMeshRenderer::localBounds, &SkinnedMeshRenderer::SetLocalBounds);
    // Of the two weight methods, the setter alone is described.
    type.Method("SetBlendShapeWeight", &SkinnedMeshRenderer::SetBlendShapeWeight);
}

Ref<Mesh> SkinnedMeshRenderer::sharedMesh() const { return getSharedMesh(this); }
void SkinnedMeshRenderer::SetSharedMesh(const Ref<Mesh>& mesh) { setSharedMesh(this, mesh); }
Array<Ref<Transform>> SkinnedMeshRenderer::bones() const { return getBones(this); }
void SkinnedMeshRenderer::SetBones(const Array<Ref<Transform>>& bones) { setBones(this, bones); }
// The cast has no range check. The enum's values are the bone counts themselves, so 4 gives Bone4,
// and 0 gives Auto.
SkinQuality SkinnedMeshRenderer::quality() const { return SkinQuality(getQuality(this)); }
void SkinnedMeshRenderer::SetQuality(SkinQuality quality) { setQuality(this, int32_t(quality)); }
Bounds SkinnedMeshRenderer::localBounds() const { return getLocalBounds(this); }
void SkinnedMeshRenderer::SetLocalBounds(const Bounds& bounds) { setLocalBounds(this, bounds); }
float SkinnedMeshRenderer::GetBlendShapeWeight(int32_t index) const { return getBlendShapeWeight(this, index); }
// The index and the weight go on as they are, with no check or clamping on this side.
void SkinnedMeshRenderer::SetBlendShapeWeight(int32_t index, float value) { setBlendShapeWeight(this, index, value); }

} // namespace UlmarEngine
