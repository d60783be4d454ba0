#pragma once
#include "Runtime/Kinetra/Blobs/BlobArray.h"
#include "Runtime/Math/Vector2.h"

// What a state plays: a tree whose inner nodes weigh their children by one or two float parameters, and whose leaves
// are clips. A single clip is a tree of one leaf.
namespace kinetra {

enum class BlendType : uint32_t {
    OneDimensional = 0,
    SimpleDirectional = 1,   // the two children on either side of the direction, and the one at the centre
    FreeformDirectional = 2, // gradient bands in polar space
    FreeformCartesian = 3    // gradient bands
};

struct Blend1dDataConstant {
    static constexpr const char* kTypeName = "Blend2dDataConstant"; // files store this type under the 2D name
    BlobArray<float> m_ChildThresholdArray;                         // ascending

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_ChildThresholdArray, "m_ChildThresholdArray"); }
};

struct MotionNeighborList {
    static constexpr const char* kTypeName = "MotionNeighborList";
    BlobArray<uint32_t> m_NeighborArray;

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_NeighborArray, "m_NeighborArray"); }
};

/// For n children, the arrays of pairs hold the pair (i, j) at i + j * n.
struct Blend2dDataConstant {
    static constexpr const char* kTypeName = "Blend2dDataConstant";
    BlobArray<Vector2f> m_ChildPositionArray;
    BlobArray<float> m_ChildMagnitudeArray;
    BlobArray<Vector2f> m_ChildPairVectorArray;
    BlobArray<float> m_ChildPairAvgMagInvArray;
    BlobArray<MotionNeighborList> m_ChildNeighborListArray; // by child: those whose gradient bands can limit its weight

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_ChildPositionArray, "m_ChildPositionArray");
        t.Transfer(m_ChildMagnitudeArray, "m_ChildMagnitudeArray");
        t.Transfer(m_ChildPairVectorArray, "m_ChildPairVectorArray");
        t.Transfer(m_ChildPairAvgMagInvArray, "m_ChildPairAvgMagInvArray");
        t.Transfer(m_ChildNeighborListArray, "m_ChildNeighborListArray");
    }
};

struct BlendTreeNodeConstant {
    static constexpr const char* kTypeName = "BlendTreeNodeConstant";
    // An inner node:
    BlendType m_BlendType = BlendType::OneDimensional;
    uint32_t m_BlendEventID = kNone; // CRC-32 of the parameter along X
    uint32_t m_BlendEventYID = kNone;
    BlobArray<uint32_t> m_ChildIndices;
    OffsetPtr<Blend1dDataConstant> m_Blend1dData;
    OffsetPtr<Blend2dDataConstant> m_Blend2dData;
    // A leaf:
    uint32_t m_ClipID = kNone;
    uint32_t m_ClipIndex = kNone;
    float m_Duration = 0; // a factor on the clip's length; a negative one plays backwards
    float m_CycleOffset = 0;
    bool m_Mirror = false;

    bool IsLeaf() const { return m_ClipID != kNone; }

    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(m_BlendType, "m_BlendType");
        t.Transfer(m_BlendEventID, "m_BlendEventID");
        t.Transfer(m_BlendEventYID, "m_BlendEventYID");
        t.Transfer(m_ChildIndices, "m_ChildIndices");
        t.Transfer(m_Blend1dData, "m_Blend1dData");
        t.Transfer(m_Blend2dData, "m_Blend2dData");
        t.Transfer(m_ClipID, "m_ClipID");
        t.Transfer(m_ClipIndex, "m_ClipIndex");
        t.Transfer(m_Duration, "m_Duration");
        t.Transfer(m_CycleOffset, "m_CycleOffset");
        t.Transfer(m_Mirror, "m_Mirror");
        t.Align();
    }
};

struct BlendTreeConstant {
    static constexpr const char* kTypeName = "BlendTreeConstant";
    BlobArray<OffsetPtr<BlendTreeNodeConstant>> m_NodeArray; // the root first, and every node before its children

    template <class Kind> void Transfer(Kind& t) { t.Transfer(m_NodeArray, "m_NodeArray"); }
};

/// The most leaves that can have weight at once.
uint32_t GetBlendTreeMaxLeafCount(const BlendTreeConstant& tree);

} // namespace kinetra
