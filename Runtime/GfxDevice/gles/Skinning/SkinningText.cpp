#include "Runtime/GfxDevice/gles/Skinning/SkinningText.h"
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include <cassert>

const char kSkinningFragmentShader[] = "#version 300 es\n\nprecision lowp float;\nout vec4 outcol;\n"
                                       "void main(void) { outcol = vec4(1.0, 1.0, 1.0, 1.0); }\n";

/// Three rows of a bone's matrix. They become columns, so vectors stand on the left of the product.
static const char* GetMatrixRows(TFMethodKind method) {
    switch (method) {
    case kUniformTFMethod: return "mat4( bones[int(idx)*3 + 0], bones[int(idx)*3 + 1], bones[int(idx)*3 + 2]";
    case kUniformBufferTFMethod:
        return "mat4( Matrices.bones[int(idx)*3 + 0], Matrices.bones[int(idx)*3 + 1], Matrices.bones[int(idx)*3 + 2]";
    case kTextureTFMethod: break;
    }
    return "mat4("
           "textureLod(bones, vec2(0.166, (float(idx) * max_bone_count_inv) + half_texel), 0.0), "
           "textureLod(bones, vec2(0.5, (float(idx) * max_bone_count_inv) + half_texel), 0.0), "
           "textureLod(bones, vec2(0.833, (float(idx) * max_bone_count_inv) + half_texel), 0.0) ";
}

static const char* GetBoneUniforms(TFMethodKind method) {
    switch (method) {
    case kUniformTFMethod: return "uniform vec4 bones[max_bone_count*3];\n";
    case kUniformBufferTFMethod: return "uniform MtxBlock { vec4 bones[max_bone_count*3]; } Matrices;\n";
    case kTextureTFMethod: break;
    }
    return "uniform sampler2D bones;\n";
}

static void AddBlendedMatrix(std::string& text, int bonesPerVertex) {
    if (bonesPerVertex == 1) {
        text += " mat4 localToWorldMatrix = GET_MATRIX(in_boneIndices);\n";
        return;
    }
    text += " mat4 localToWorldMatrix = GET_MATRIX(in_boneIndices.x) * in_boneWeights[0];\n"
            "\tif(in_boneWeights[1] > 0.0)\n"
            "\t\tlocalToWorldMatrix += GET_MATRIX(in_boneIndices.y) * in_boneWeights[1] ;\n ";
    if (bonesPerVertex == 4)
        text += "\tif(in_boneWeights[2] > 0.0)\n"
                "\t\tlocalToWorldMatrix += GET_MATRIX(in_boneIndices.z) * in_boneWeights[2] ;\n "
                "\tif(in_boneWeights[3] > 0.0)\n"
                "\t\tlocalToWorldMatrix += GET_MATRIX(in_boneIndices.w) * in_boneWeights[3] ;\n ";
}

std::string GenerateSkinningVertexShader(const SkinningProgramKey& key) {
    assert(key.bonesPerVertex == 1 || key.bonesPerVertex == 2 || key.bonesPerVertex == 4);
    const bool hasNormals = key.channelMask & ChannelMask(kShaderChannelNormal);
    const bool hasTangents = key.channelMask & ChannelMask(kShaderChannelTangent);

    std::string text = "#version 300 es\n\nconst int max_bone_count = " + std::to_string(key.boneCount) +
                       ";\nconst highp float max_bone_count_inv = 1.0 / float(max_bone_count); \n"
                       "const highp float half_texel = 0.5 * max_bone_count_inv; \nin vec3 in_vertex;\n";
    if (hasNormals) text += "in vec3 in_normal;\n";
    if (hasTangents) text += "in vec4 in_tangent;\n";
    switch (key.bonesPerVertex) {
    case 2: text += "in ivec2 in_boneIndices;\nin vec2  in_boneWeights;\n"; break;
    case 4: text += "in ivec4 in_boneIndices;\nin vec4  in_boneWeights;\n"; break;
    default: text += "in int in_boneIndices;\n";
    }
    text += "out vec3 out_pos;\n";
    if (hasNormals) text += "out vec3 out_normal;\n";
    if (hasTangents) text += "out vec4 out_tangent;\n";
    text += "\n";
    text += GetBoneUniforms(key.method);
    text += "#define GET_MATRIX(idx) ";
    text += GetMatrixRows(key.method);
    text += ", vec4(0.0, 0.0, 0.0, 1.0))\n\nvoid main(void)\n{\n\tvec4 inpos = vec4(in_vertex.xyz, 1.0);\n";
    AddBlendedMatrix(text, key.bonesPerVertex);
    text += "\tout_pos = (inpos * localToWorldMatrix).xyz;\n\tgl_Position = vec4(out_pos.xyz, 1.0);\n";
    if (hasNormals) text += "\tout_normal = normalize( ( vec4(in_normal.xyz, 0.0) * localToWorldMatrix)).xyz;\n";
    if (hasTangents)
        text += "\tout_tangent = vec4( normalize( ( vec4(in_tangent.xyz, 0.0) * localToWorldMatrix)).xyz, "
                "in_tangent.w);\n";
    return text + "}\n";
}
