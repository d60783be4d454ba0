#pragma once
#include <cstdint>
#include <string>

/// How the matrices of the bones reach the program that skins.
enum TFMethodKind : int { kUniformTFMethod, kUniformBufferTFMethod, kTextureTFMethod };

/// What decides which program skins a mesh.
struct SkinningProgramKey {
    uint32_t channelMask = 0; // ShaderChannels; positions are always skinned, normals and tangents when they are there
    int bonesPerVertex = 4;   // 1, 2 or 4
    int boneCount = 0;
    TFMethodKind method = kUniformTFMethod;

    auto operator<=>(const SkinningProgramKey&) const = default;
};

std::string GenerateSkinningVertexShader(const SkinningProgramKey& key);
extern const char kSkinningFragmentShader[]; // nothing is drawn, but a program has to have one
