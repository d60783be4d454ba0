/*
 * Registers the fields of BoneWeight by name and mixes all eight into one hash.
 */
#include "ScriptApi/Graphics/BoneWeight.h"

namespace UlmarEngine {

void BoneWeight::Describe(Description<BoneWeight>& type) {
    type.Struct("UlmarEngine.BoneWeight");
    type.Field("m_Weight0", &BoneWeight::weight0);
    type.Field("m_Weight1", &BoneWeight::weight1);
    type.Field("m_Weight2", &BoneWeight::weight2);
    type.Field("m_Weight3", &BoneWeight::weight3);
    type.Field("m_BoneIndex0", &BoneWeight::boneIndex0);
    type.Field("m_BoneIndex1", &BoneWeight::boneIndex1);
    type.Field("m_BoneIndex2", &BoneWeight::boneIndex2);
    type.Field("m_BoneIndex3", &BoneWeight::boneIndex3);
}

int32_t BoneWeight::GetHashCode() const {
    // The bit pattern is hashed because conversion to an integer would turn both 0.25 and 0.75
    // into 0.
    auto bits = [](float weight) { return std::bit_cast<int32_t>(weight); };
    // Different shifts make the order count: with zero weights, bones 1, 2, 0, 0 give 1 ^ 8 = 9,
    // but bones 2, 1, 0, 0 give 2 ^ 4 = 6.
    return boneIndex0 ^ (boneIndex1 << 2) ^ (boneIndex2 >> 2) ^ (boneIndex3 >> 1) ^ (bits(weight0) << 5) ^
           (bits(weight1) << 4) ^ (bits(weight2) >> 4) ^ (bits(weight3) >> 3);
}

} // namespace UlmarEngine
