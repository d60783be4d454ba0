// Whatever a stored Metal program says, the emulation translates it or tells why not.
#include "Packer/Shaders/Metal/MetalDialect.h"
#include "Platform/Metal/Translator/Translator.h"
#include "Tests/Fuzz/Fuzz.h"

// Hands the input to the translator as Metal source. Neither the result nor the error text is
// looked at, so an input passes if the call returns. The seeds come from the opposite direction: a
// small GLSL program translated to Metal.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string error;
    Mtl::TranslateToGlsl({reinterpret_cast<const char*>(data), size}, error);
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    const ShaderDialect::Texts texts = TranslateToMetal(
        "attribute vec4 _glesVertex;\nuniform mat4 turns[2];\nvarying vec2 uv;\n"
        "void Halve(inout vec2 x) { x *= 0.5; }\nvec4 vertex() { Halve(uv); return turns[1] * _glesVertex; }\n",
        "#define EDGE 0.5\nuniform sampler2D image;\nuniform sampler2DShadow depths;\nvarying vec2 uv;\n"
        "vec4 fragment() { if (uv.x > EDGE) discard; return texture2D(image, uv) * shadow2DEXT(depths, "
        "gl_FragCoord.xyz); }\n");
    // Drops the first line but keeps its line break. The text must contain one, or substr throws.
    auto withoutTag = [](const std::string& text) { return ToSeed(text.substr(text.find('\n'))); };
    return {withoutTag(texts.vertex), withoutTag(texts.fragment)};
}
