#include "Packer/Shaders/Dialects.h"
#include "Packer/Shaders/Metal/MetalDialect.h"
#include "Packer/Shaders/ShaderSource.h"
#include <map>

using WordTable = std::map<std::string_view, std::string_view>;

static std::string ReplaceWords(std::string_view text, const WordTable& replacements) {
    std::string result;
    while (!text.empty()) {
        const std::string_view before = text, token = TakeGlslToken(text);
        result += before.substr(0, before.size() - text.size() - token.size()); // the blanks before the token
        auto replacement = replacements.find(token);
        result += replacement == replacements.end() ? token : replacement->second;
    }
    return result;
}

/// GLSL wants #extension lines first, and the device inserts its own declarations right behind them. So these lines are
/// moved to the front, and the given declarations follow them.
static std::string InsertAfterExtensions(std::string_view text, std::string_view declarations) {
    std::string extensions, rest;
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find('\n') + 1);
        (line.starts_with("#extension") ? extensions : rest) += line;
        text.remove_prefix(line.size());
    }
    return extensions + std::string(declarations) + rest;
}

// OpenGL ES links both stages from the "vp" text. The device patches fog into main, which is why that function is
// generated: it has one statement, and no early return can skip the fog.
static ShaderDialect::Texts JoinStages(const std::string& prefix, const std::string& header, const std::string& vertex,
                                       const std::string& fragment, const std::string& colorOutput) {
    return {prefix + header + "#ifdef VERTEX\n" + InsertAfterExtensions(vertex, "") +
                "void main() {\ngl_Position = vertex();\n}\n#endif\n#ifdef FRAGMENT\n" +
                InsertAfterExtensions(fragment, "precision highp float;\n") + "void main() {\n" + colorOutput +
                " = fragment();\n}\n#endif\n",
            prefix};
}

static ShaderDialect::Texts TranslateToGLES2(const std::string& vertex, const std::string& fragment) {
    std::string extensions;
    if (fragment.find("sampler2DShadow") != fragment.npos) extensions = "#extension GL_EXT_shadow_samplers : require\n";
    return JoinStages("!!GLES", "\n", vertex, extensions + fragment, "gl_FragColor");
}

static ShaderDialect::Texts TranslateToGLES3(const std::string& vertex, const std::string& fragment) {
    const WordTable common = {
        {"texture2D", "texture"},           {"texture2DProj", "textureProj"}, {"texture2DLod", "textureLod"},
        {"textureCube", "texture"},         {"textureCubeLod", "textureLod"}, {"shadow2DEXT", "texture"},
        {"shadow2DProjEXT", "textureProj"},
    };
    return JoinStages("!!GLES3", "#version 300 es\n",
                      ReplaceWords(ReplaceWords(vertex, common), {{"attribute", "in"}, {"varying", "out"}}),
                      ReplaceWords(ReplaceWords(fragment, common), {{"varying", "in"}}) +
                          "out mediump vec4 _glesFragColor;\n",
                      "_glesFragColor");
}

std::span<const ShaderDialect> GetShaderDialects() {
    static constexpr ShaderDialect kDialects[] = {
        {"GLES2", "gles ", TranslateToGLES2},
        {"GLES3", "gles3 ", TranslateToGLES3},
        {"METAL", "metal ", TranslateToMetal},
    };
    return kDialects;
}
