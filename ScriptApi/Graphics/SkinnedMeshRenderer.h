#pragma once
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Renderer.h"
#include "ScriptApi/Math/Bounds.h"

namespace UlmarEngine {

/// The number of bones per vertex that skinning uses. Auto takes it from the quality settings.
enum class SkinQuality { Auto = 0, Bone1 = 1, Bone2 = 2, Bone4 = 4 };

/// Draws a mesh that bones and blend shapes deform.
class SkinnedMeshRenderer : public Renderer {
public:
    static void Describe(Description<SkinnedMeshRenderer>& type);

    Ref<Mesh> sharedMesh() const;
    /// Keeps the weights by index, and the local bounds if they were stored or set: set them for a mesh that differs.
    void SetSharedMesh(const Ref<Mesh>& mesh);
    Array<Ref<Transform>> bones() const;
    void SetBones(const Array<Ref<Transform>>& bones);
    SkinQuality quality() const;
    void SetQuality(SkinQuality quality);
    Bounds localBounds() const;
    void SetLocalBounds(const Bounds& bounds);
    float GetBlendShapeWeight(int32_t index) const;
    void SetBlendShapeWeight(int32_t index, float value);
};

} // namespace UlmarEngine
