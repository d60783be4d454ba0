#pragma once
#include "ScriptApi/Math/Vector4.h"

namespace UlmarEngine {

/// Skinning data of a vertex: up to four bone indices and their weights.
struct BoneWeight {
    float weight0 = 0, weight1 = 0, weight2 = 0, weight3 = 0;
    int32_t boneIndex0 = 0, boneIndex1 = 0, boneIndex2 = 0, boneIndex3 = 0;
    static void Describe(Description<BoneWeight>& type);

    Vector4 weights() const { return {weight0, weight1, weight2, weight3}; }
    friend bool operator==(const BoneWeight& lhs, const BoneWeight& rhs) { ///< weights are compared with a tolerance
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
