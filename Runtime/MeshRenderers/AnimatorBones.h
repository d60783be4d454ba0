#pragma once
#include "Runtime/Objects/Object.h"

class Component;
class GameObject;
struct Matrix4x4f;
class Mesh;
struct SkinMatricesJobData;

/// The bones of a skinned mesh that has no transforms for them: nodes of the skeleton of the animator above it. The
/// binding ends by itself when the animator loses its own bindings or is destroyed.
class AnimatorBones {
public:
    AnimatorBones() = default;
    AnimatorBones(const AnimatorBones&) = delete;
    ~AnimatorBones() { ReleaseAnimatorBinding(); }

    /// Does nothing while it is bound. False without an animator that has all of the mesh's bones.
    bool BindToAnimator(const GameObject& gameObject, const Mesh& mesh);
    void ReleaseAnimatorBinding();

    // While it is bound:
    bool GetBoneWorldMatrices(Matrix4x4f* matrices) const; // one for each bind pose
    bool FillPose(SkinMatricesJobData& job) const;         // false until the animator has produced one

private:
    static void OnAnimatorEvent(void* self, Object& animator, ObjectEvent event);

    Component* m_Animator = nullptr;
    Vector<uint16_t, MemLabel::DynamicArray> m_SkeletonIndices; // the skeleton's node for each bone of the mesh
};
