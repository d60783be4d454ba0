#pragma once
#include "Runtime/Animation/WatchedObjects.h"
#include "Runtime/Animator/Bindings/BindingsGuard.h"
#include "Runtime/Animator/Bindings/TransformPaths.h"

namespace kinetra {
struct SkeletonPose;
}

/// The transforms that follow nodes of an avatar's skeleton. In a rig with a transform hierarchy these are the human's
/// bones; in one without, the few that are exposed as children of the root. One that is destroyed drops out.
class AvatarTransformBindings {
public:
    void BindHumanBones(const TransformBindingList& transforms, const kinetra::AvatarConstant& avatar);
    void BindExposedTransforms(const TransformBindingList& transforms, const kinetra::AvatarConstant& avatar);
    bool IsEmpty() const { return m_Nodes.empty(); }
    std::span<Transform* const> FindStrays(const Transform& root) { return m_Targets.FindStrays(root); }

    /// Writes the bones, and leaves their changes pending. May run on a worker thread.
    void WriteSkeletonPoseToTransforms(const kinetra::SkeletonPose& localPose) const;
    void WriteExposedTransforms(const kinetra::SkeletonPose& worldPose, BindingsGuard guard) const;

private:
    struct BoundNode {
        Transform* transform; // null once it is destroyed
        int32_t node;
    };
    void Bind(Transform& transform, int32_t node);
    static void AvatarBindingObjectDestroyed(void* self, Object& object, ObjectEvent event);

    Vector<BoundNode, MemLabel::Animation> m_Nodes;
    WatchedObjects m_Targets{AvatarBindingObjectDestroyed, this};
};
