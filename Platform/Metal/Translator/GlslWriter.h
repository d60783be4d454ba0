#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Platform/Metal/Translator/Syntax.h"
#include <map>
#include <set>

namespace Mtl {
struct TextureKind {
    std::string_view metalName, glslName;
    TextureType type;
    bool isDepth;
};
const TextureKind* FindTextureKind(std::string_view metalName); // null for other types

/// Rewrites declarations, statements and expressions as GLSL.
class GlslWriter {
public:
    /// source is the whole text, which tells the names of samplers: they are left out, as GLSL has none.
    explicit GlslWriter(Syntax::Tokens source);

    /// For the entry function's buffers and textures, which become uniforms.
    void Rename(std::string_view name, std::string glslName) { m_Renamed[name] = std::move(glslName); }
    std::string TranslateWord(std::string_view word) const;

    void Write(const Syntax::Declaration& declaration);
    void Write(Syntax::Tokens tokens);

    std::string text;

private:
    void WriteStructure(const Syntax::Declaration& structure);
    /// The number of tokens here that GLSL does without.
    size_t CountOmitted(Syntax::Tokens tokens) const;
    // These return how many tokens they took; 0 when the tokens begin with something else.
    size_t WritePhrase(Syntax::Tokens tokens);
    size_t WriteSample(Syntax::Tokens tokens);
    size_t WriteInstance(Syntax::Tokens tokens);

    std::map<std::string_view, std::string> m_Renamed;
    std::set<std::string_view> m_Samplers;

    // The structure with member functions. Its members become globals.
    std::string_view m_ClassName, m_InstanceName;
    std::vector<Syntax::Tokens> m_ClassMembers;
};
} // namespace Mtl
