#pragma once
#include <cstdint>

/// The bones that move a vertex, and their weights, which needn't add up to 1.
struct BoneInfluence {
    static constexpr const char* kTypeName = "BoneInfluence";
    float weight[4] = {};
    int32_t boneIndex[4] = {};

    bool operator==(const BoneInfluence&) const = default;
    template <class Kind> void Transfer(Kind& t) {
        static constexpr const char* names[2][4] = {{"weight[0]", "weight[1]", "weight[2]", "weight[3]"},
                                                    {"boneIndex[0]", "boneIndex[1]", "boneIndex[2]", "boneIndex[3]"}};
        for (int i = 0; i < 4; ++i) t.Transfer(weight[i], names[0][i]);
        for (int i = 0; i < 4; ++i) t.Transfer(boneIndex[i], names[1][i]);
    }
};

/// For meshes with two bones a vertex. Meshes with one bone a vertex store its index alone.
struct BoneInfluence2 {
    float weight[2] = {};
    int32_t boneIndex[2] = {};
};
