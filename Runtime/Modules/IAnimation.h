#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include <cstdint>
#include <span>

class Component;
namespace kinetra {
struct SkeletonPose;
}

/// One mesh's work for the skin matrices job: output[i] = baseMatrix * pose[boneIndices[i]] * bindPoses[i]. The
/// renderer owns the arrays, each of boneCount elements, and keeps them until the job has finished.
struct SkinMatricesJobData {
    const kinetra::SkeletonPose* pose = nullptr; // from GetGlobalSpaceSkeletonPose
    const uint16_t* boneIndices = nullptr;       // from GetBoneSkeletonIndices
    Matrix4x4f baseMatrix;                       // from world space to the space that the mesh is skinned in
    int boneCount = 0;
    const Matrix4x4f* bindPoses = nullptr;
    Matrix4x4f* output = nullptr;
};

/// Gives skinned meshes the bones of an animator that has them in its avatar's skeleton, not as transforms of the
/// scene. A renderer maps its bones to nodes once, and drops the map when the animator raises
/// ObjectEvent::LostBindings. Each `animator` is a component of the class Animator. Main thread only, except for the
/// job.
class IAnimation {
public:
    using SkinMatricesJob = void* (*)(void* skinMatricesJobData); // a JobFunction

    virtual ~IAnimation() = default;

    /// The pose in world space. It stays valid until the animator is evaluated again. Null before its first evaluation.
    virtual const kinetra::SkeletonPose* GetGlobalSpaceSkeletonPose(Component& animator) = 0;
    /// The animator's movement since it produced that pose, which doesn't follow it.
    virtual Matrix4x4f GetMoveSincePose(Component&) { return {}; }
    /// Writes one matrix for each index. Before the first evaluation they show the avatar's default pose at the
    /// animator's transform. Without an avatar it returns false and writes nothing.
    virtual bool CalculateBoneWorldMatrices(Component& animator, std::span<const uint16_t> boneIndices,
                                            Matrix4x4f* matrices) = 0;
    virtual SkinMatricesJob GetSkinMatricesJob() = 0;
    /// Writes one skeleton node for each hash. Returns false if the animator has a transform hierarchy or no skeleton,
    /// or, with a report, if a bone is not in the skeleton.
    virtual bool GetBoneSkeletonIndices(Component& animator, std::span<const uint32_t> bonePathHashes,
                                        uint16_t* boneIndices) = 0;
};
