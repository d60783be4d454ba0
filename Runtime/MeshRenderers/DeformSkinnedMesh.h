#pragma once

struct SkinningJobInfo;

/// A blend-shape weight up to this one changes nothing.
constexpr float kNegligibleBlendShapeWeight = 0.0001f;

/// The job function of CPU skinning, for a SkinningJobInfo: morphs the source vertices by the blend shapes, then moves
/// them by linear blend skinning. It reads the mesh's data and writes only the destination, which it never reads: that
/// may be memory of the GPU. Bone and vertex indices are not checked here.
void* DeformSkinnedMesh(void* skinningJobInfo);

/// The first of the two steps alone. Between two frames of a channel the weight is shared; beyond the last it is
/// clamped.
void ApplyBlendShapes(const SkinningJobInfo& job, void* destination);
