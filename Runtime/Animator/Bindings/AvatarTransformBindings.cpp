#include "Runtime/Animator/Bindings/AvatarTransformBindings.h"
#include "Runtime/Animator/Bindings/KinetraConversion.h"
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/MeshRenderers/SkinnedMeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"

void AvatarTransformBindings::Bind(Transform& transform, int32_t node) {
    m_Nodes.push_back({&transform, node});
    m_Targets.Add(transform);
}

void AvatarTransformBindings::BindHumanBones(const TransformBindingList& transforms,
                                             const kinetra::AvatarConstant& avatar) {
    if (!avatar.HasHuman()) return;
    const kinetra::Skeleton* skeleton = avatar.m_AvatarSkeleton.Get();
    TempVector<uint8_t> isWanted(NodeCount(skeleton));
    for (int32_t node : avatar.m_HumanSkeletonIndexArray)
        if (node >= 0) isWanted[size_t(node)] = true;
    for (int32_t above = avatar.m_HumanSkeletonIndexArray[0]; above >= 0; above = skeleton->ParentOf(above))
        isWanted[size_t(above)] = true;

    // Node 0 is the root, which root motion moves. Of two transforms with one path, the first counts.
    for (const TransformBindingEntry& entry : transforms)
        if (entry.skeletonIndex > 0 && std::exchange(isWanted[size_t(entry.skeletonIndex)], false))
            Bind(*entry.transform, entry.skeletonIndex);
}

void AvatarTransformBindings::BindExposedTransforms(const TransformBindingList& transforms,
                                                    const kinetra::AvatarConstant& avatar) {
    for (const TransformBindingEntry& entry : transforms) {
        if (entry.transform->GetParent() != transforms.front().transform) continue;
        // A skinned mesh follows its root bone, so that its bounds move along.
        const auto* renderer = entry.transform->GetGameObject()->FindComponent<SkinnedMeshRenderer>();
        const Mesh* mesh = renderer ? renderer->GetMesh() : nullptr;
        const uint32_t rootBone = mesh ? mesh->GetRootBoneNameHash() : 0;
        const int32_t rootNode = rootBone ? SkeletonFindNode(avatar.m_AvatarSkeleton.Get(), rootBone) : -1;
        if (const int32_t node = rootNode >= 0 ? rootNode : entry.skeletonIndex; node >= 0)
            Bind(*entry.transform, node);
    }
}

void AvatarTransformBindings::WriteSkeletonPoseToTransforms(const kinetra::SkeletonPose& localPose) const {
    for (const auto& [transform, node] : m_Nodes) {
        if (!transform) continue;
        const kinetra::xform& x = localPose.m_X[size_t(node)];
        transform->SetLocalPositionIfChanged(ToVector3(x.t));
        transform->SetLocalRotationIfChanged(ToUnitQuaternion(x.q));
    }
}

void AvatarTransformBindings::WriteExposedTransforms(const kinetra::SkeletonPose& worldPose,
                                                     BindingsGuard guard) const {
    for (size_t i = 0; guard && i < m_Nodes.size(); ++i) {
        const kinetra::xform& x = worldPose.m_X[size_t(m_Nodes[i].node)];
        if (Transform* transform = m_Nodes[i].transform)
            transform->SetWorldPositionAndRotation(ToVector3(x.t), ToUnitQuaternion(x.q));
    }
}

void AvatarTransformBindings::AvatarBindingObjectDestroyed(void* self, Object& object, ObjectEvent event) {
    if (event != ObjectEvent::WillBeDestroyed) return;
    for (BoundNode& bound : static_cast<AvatarTransformBindings*>(self)->m_Nodes)
        if (bound.transform == &object) bound.transform = nullptr;
}
