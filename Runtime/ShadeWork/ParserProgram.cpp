/*
 * Appends parameters to a sub-program's lists in the order of the calls, copying each name into a
 * string of its own, so that the lists do not depend on the caller's text.
 */
#include "Runtime/ShadeWork/ParserProgram.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"

namespace ShadeWork {
void ParserSubProgram::SetKeywords(std::span<const std::string_view> names) {
    ShaderKeywordSet keywords;
    // The set starts out empty, so a second call replaces the mask instead of adding to it.
    for (std::string_view name : names) keywords.Enable(ShaderKeyword::Create(name));
    keywordMask = keywords.mask;
}

void ParserSubProgram::AddConstantBuffer(std::string_view name, int size) {
    constantBuffers.push_back({std::string(name), {}, {}, size});
}

void ParserSubProgram::AddConstantBufferBind(std::string_view name, int index) {
    constantBufferBinds.push_back({std::string(name), index});
}

void ParserSubProgram::AddVectorParam(ValueType type, int index, int dimension, std::string_view name) {
    // Has to be a reference, or the push would go to a copy. Before any constant buffer the vector
    // joins the sub-program's own list; after two buffers, it joins the second.
    auto& params = constantBuffers.empty() ? vectorParams : constantBuffers.back().vectorParams;
    params.push_back({std::string(name), type, index, dimension});
}

void ParserSubProgram::AddMatrixParam(ValueType type, int index, std::string_view name, int rows) {
    auto& params = constantBuffers.empty() ? matrixParams : constantBuffers.back().matrixParams;
    params.push_back({std::string(name), type, index, rows});
}

void ParserSubProgram::AddTextureParam(int index, std::string_view name, TextureDimension dimension, int sampler) {
    textureParams.push_back({std::string(name), index, sampler, dimension});
}

void ParserSubProgram::AddBufferParam(std::string_view name, int index) {
    bufferParams.push_back({std::string(name), index});
}
} // namespace ShadeWork
