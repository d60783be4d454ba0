#pragma once
#include "ScriptApi/Math/Vector4.h"

namespace UlmarEngine {

/// The bones that move a vertex, by their numbers, and how much each does.
struct BoneWeight {
    float weight0 = 0, weight1 = 0, weight2 = 0, weight3 = 0;
    int32_t boneIndex0 = 0, boneIndex1 = 0, boneIndex2 = 0, boneIndex3 = 0;
    static void Describe(Description<BoneWeight>& type);

    Vector4 weights() const { return {weight0, weight1, weight2, weight3}; }
    friend bool operator==(const BoneWeight& lhs, const BoneWeight& rhs) { ///< weights allow for rounding
        return lhs.HasSameBones(rhs) && lhs.weights() == rhs.weights();
    }
    bool Equals(const BoneWeight& other) const { return HasSameBones(other) && weights().Equals(other.weights()); }
    int32_t GetHashCode() const;

private:
    bool HasSameBones(const BoneWeight& other) const {
        return boneIndex0 == other.boneIndex0 && boneIndex1 == other.boneIndex1 && boneIndex2 == other.boneIndex2 &&
               boneIndex3 == other.boneIndex3;
    }
};

} // namespace UlmarEngine
