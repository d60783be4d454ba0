#pragma once
#include "Runtime/Kinetra/Blobs/BlobArray.h"
#include "Runtime/Kinetra/Math/XForm.h"

// A transform hierarchy as flat arrays, parents first. A pose has one xform for each node: a local pose relative to the
// node's parent, a global pose relative to the skeleton's root space.
namespace kinetra {

struct Node {
    static constexpr const char* kTypeName = "Node";
    int32_t m_ParentId = -1;
    int32_t m_AxesId = -1; // -1 for a node without a joint frame

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_ParentId, "m_ParentId");
        t.Transfer(m_AxesId, "m_AxesId");
    }
};

/// The angles that the muscle values -1 and +1 stand for, in radians: min <= 0 <= max. The defaults are inverted, as
/// stored avatars have them.
struct Limit {
    static constexpr const char* kTypeName = "Limit";
    float4 m_Min = float4All(1);
    float4 m_Max = float4All(-1);

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_Min, "m_Min");
        t.Transfer(m_Max, "m_Max");
    }
};

/// How three angles make a joint's rotation. Twist is about X, swing about Y and Z.
enum class AxesType : uint32_t {
    Tangents = 0,   // all three at once, as the tangents of the half angles; also for unknown codes
    SwingTwist = 1, // twists first, then swings
    TwistSwing = 2, // swings first, then twists
    Euler = 3       // about X, then Y, then Z. It is set with plain angles, but read back divided by its limits
};

/// A joint frame, with X along the bone: the node's local rotation is m_PreQ * joint rotation * conj(m_PostQ).
struct Axes {
    static constexpr const char* kTypeName = "Axes";
    float4 m_PreQ = quatIdentity();
    float4 m_PostQ = quatIdentity();
    float4 m_Sgn = float4All(1); // +1 or -1: which way each muscle turns
    Limit m_Limit;
    float m_Length = 1;
    AxesType m_Type = AxesType::Euler;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_PreQ, "m_PreQ");
        t.Transfer(m_PostQ, "m_PostQ");
        t.Transfer(m_Sgn, "m_Sgn");
        t.Transfer(m_Limit, "m_Limit");
        t.Transfer(m_Length, "m_Length");
        t.Transfer(m_Type, "m_Type");
    }
};

struct Skeleton {
    static constexpr const char* kTypeName = "Skeleton";
    uint32_t m_Count = 0; // the length of m_Node and of m_ID
    OffsetPtr<Node> m_Node;
    OffsetPtr<uint32_t> m_ID; // CRC-32 of the node's path
    BlobArray<Axes> m_AxesArray;

    int32_t ParentOf(int32_t node) const { return m_Node[node].m_ParentId; }
    const Axes* AxesOf(int32_t node) const { // null without a joint frame
        return m_Node[node].m_AxesId < 0 ? nullptr : &m_AxesArray[m_Node[node].m_AxesId];
    }

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(CountedArray(m_Count, m_Node), "m_Node");
        t.Transfer(CountedArray(m_Count, m_ID), "m_ID");
        t.Transfer(m_AxesArray, "m_AxesArray");
    }
};

struct SkeletonPose {
    static constexpr const char* kTypeName = "SkeletonPose";
    BlobArray<xform> m_X;

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_X, "m_X"); }
};

inline uint32_t NodeCount(const Skeleton* skeleton) { return skeleton ? skeleton->m_Count : 0; }
inline uint32_t NodeCount(const SkeletonPose* pose) { return pose ? pose->m_X.size() : 0; }

/// What is wrong with a stored skeleton, or null.
const char* FindFault(const Skeleton& skeleton);

SkeletonPose* CreateSkeletonPose(const Skeleton& skeleton, Allocator& allocator); // all identities
void DestroySkeletonPose(SkeletonPose* pose, Allocator& allocator);

void SkeletonPoseCopy(const SkeletonPose& source, SkeletonPose& destination); // as many nodes as both have
/// Source node i goes to node indices[i] of the destination; -1 is skipped.
void SkeletonPoseCopyToIndices(const SkeletonPose& source, SkeletonPose& destination, std::span<const int32_t> indices);

// ---- between two skeletons; -1 stands for no node

int32_t SkeletonFindNode(const Skeleton* skeleton, uint32_t id); // the first with that ID; the skeleton may be null
/// Maps each node of a to the node of b with the same ID.
void SkeletonBuildNodeMap(int32_t* map, const Skeleton& a, const Skeleton* b);
/// Inverts a node map, so that inverse[map[i]] is i.
void InvertNodeMap(std::span<int32_t> inverse, std::span<const int32_t> map);

// ---- between local and global poses; both may be the same object

void SkeletonPoseComputeGlobal(const Skeleton& skeleton, const SkeletonPose& local, SkeletonPose& global);

// Only the chain from `top` down to `node`, both included. The global of top's parent must be valid.
void SkeletonPoseComputeGlobalChain(const Skeleton& skeleton, const SkeletonPose& local, SkeletonPose& global,
                                    int32_t node, int32_t top);
void SkeletonPoseComputeGlobalRotationChain(const Skeleton& skeleton, const SkeletonPose& local, SkeletonPose& global,
                                            int32_t node, int32_t top);
void SkeletonPoseComputeLocalChain(const Skeleton& skeleton, const SkeletonPose& global, SkeletonPose& local,
                                   int32_t node, int32_t top);
void SkeletonPoseComputeLocalRotationChain(const Skeleton& skeleton, const SkeletonPose& global, SkeletonPose& local,
                                           int32_t node, int32_t top);

/// Turns a node by a rotation of the root space, in both poses. The globals of its children are then out of date.
void SkeletonPoseTurnNode(const Skeleton& skeleton, SkeletonPose& local, SkeletonPose& global, int32_t node,
                          const float4& rotation);

} // namespace kinetra
