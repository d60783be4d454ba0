#pragma once
#include <cstdint>
#include <string>

/// How bone matrices reach the skinning program.
enum TFMethodKind : int { kUniformTFMethod, kUniformBufferTFMethod, kTextureTFMethod };

/// Selects a skinning program. Meshes with equal keys share one.
struct SkinningProgramKey {
    uint32_t channelMask = 0; // normals and tangents are skinned if present, positions always
    int bonesPerVertex = 4;   // 1, 2 or 4
    int boneCount = 0;
    TFMethodKind method = kUniformTFMethod;

    auto operator<=>(const SkinningProgramKey&) const = default;
};

std::string GenerateSkinningVertexShader(const SkinningProgramKey& key);
extern const char kSkinningFragmentShader[]; // does nothing, but no program links without one
