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

/// What skinned meshes ask of an animator whose bones are nodes of its avatar's skeleton, not transforms of the scene.
/// A renderer maps its bones to nodes once, and drops the map when the animator raises ObjectEvent::LostBindings.
/// Main thread only, but for the job.
class IAnimation {
public:
    static constexpr int kAnimatorClassID = 95;                   // every `animator` below is a component of this class
    using SkinMatricesJob = void* (*)(void* skinMatricesJobData); // a JobFunction

    virtual ~IAnimation() = default;

    /// In world space, and valid until the animator is evaluated again. Null until it has produced a pose.
    virtual const kinetra::SkeletonPose* GetGlobalSpaceSkeletonPose(Component& animator) = 0;
    /// How the animator has moved since it produced that pose, which is still where it stood then.
    virtual Matrix4x4f GetMoveSincePose(Component&) { return {}; }
    /// One matrix for each index. Before the first evaluation: the avatar's default pose at the animator's transform.
    /// False, with nothing written, when there is no avatar.
    virtual bool CalculateBoneWorldMatrices(Component& animator, std::span<const uint16_t> boneIndices,
                                            Matrix4x4f* matrices) = 0;
    virtual SkinMatricesJob GetSkinMatricesJob() = 0;
    /// One skeleton node for each hash. False when the animator has a transform hierarchy or no skeleton, or when a
    /// bone is not in the skeleton, which is reported.
    virtual bool GetBoneSkeletonIndices(Component& animator, std::span<const uint32_t> bonePathHashes,
                                        uint16_t* boneIndices) = 0;
};
