#pragma once
#include <cstdint>

/// How a vertex hangs on its bones. Weights are used as they are.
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

/// For meshes with two bones a vertex. With one bone it is the index alone.
struct BoneInfluence2 {
    float weight[2] = {};
    int32_t boneIndex[2] = {};
};
