#pragma once
#include "Runtime/ShadeWork/ParserChannelBindings.h"
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ShadeWork {
/// One variant of a GPU program: its text, and the parameters that the text declares beside it. Indices, counts and
/// sizes are as written: they must be checked before a device gets them.
struct ParserSubProgram {
    enum ValueType : int { kFloat, kInt, kBool, kHalf, kShort };

    struct ValueParam {
        std::string name;
        ValueType type;
        int index;
        int count; // a vector's components, a matrix's rows
    };
    struct TextureParam {
        std::string name;
        int index;
        int sampler;
        TextureDimension dimension;
    };
    struct Binding {
        std::string name;
        int index;
    };
    struct ConstantBuffer {
        std::string name;
        std::vector<ValueParam> matrixParams, vectorParams;
        int size; // bytes
    };

    std::string text;
    ParserChannelBindings channelBindings;
    uint64_t keywordMask = 0;                           // a bit for each ShaderKeyword
    std::vector<ValueParam> vectorParams, matrixParams; // those outside any constant buffer
    std::vector<TextureParam> textureParams;
    std::vector<Binding> bufferParams;
    std::vector<ConstantBuffer> constantBuffers;
    std::vector<Binding> constantBufferBinds;

    /// Registers the names that are new.
    void SetKeywords(std::span<const std::string_view> names);
    /// Vectors and matrices that are added afterwards join this buffer.
    void AddConstantBuffer(std::string_view name, int size);
    void AddConstantBufferBind(std::string_view name, int index);
    void AddVectorParam(ValueType type, int index, int dimension, std::string_view name);
    void AddMatrixParam(ValueType type, int index, std::string_view name, int rows);
    void AddTextureParam(int index, std::string_view name, TextureDimension dimension, int sampler);
    void AddBufferParam(std::string_view name, int index);
};

/// A Program block: the sub-programs that are meant for the renderer, in source order.
struct ParserProgram {
    std::vector<ParserSubProgram> subPrograms;
};
} // namespace ShadeWork
