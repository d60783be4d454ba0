#pragma once

struct SkinningJobInfo;

/// Blend-shape weights up to this one are ignored.
constexpr float kNegligibleBlendShapeWeight = 0.0001f;

/// The job function of CPU skinning, for a SkinningJobInfo: morphs the source vertices by the blend shapes, then moves
/// them by linear blend skinning. It only writes to the destination, which may be mapped GPU memory. Bone and vertex
/// indices are not checked here.
void* DeformSkinnedMesh(void* skinningJobInfo);

/// Morphs the source vertices by the blend shapes, without the bones. A weight between two frames of a channel blends
/// both; beyond the last frame it is clamped.
void ApplyBlendShapes(const SkinningJobInfo& job, void* destination);
