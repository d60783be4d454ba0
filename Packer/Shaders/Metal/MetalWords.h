#pragma once
#include <set>
#include <string>

/// Rewrites the functions and variables of one stage, word by word, from GLSL ES 1.00 to Metal. Each texture is
/// followed by its sampler wherever it is passed.
class MetalWordTranslator {
public:
    void AddTexture(std::string_view name) { m_Textures.insert(name); }
    std::string Translate(std::string_view glsl);

    /// Whether what was translated mentions the name, other than as a member.
    bool Mentions(std::string_view name) const { return m_Mentioned.contains(name); }
    /// Definitions of the built-in functions that it mentions and Metal lacks.
    std::string GetHelpers(bool isFragmentStage) const;

private:
    std::set<std::string_view> m_Textures, m_Mentioned;
};

/// A type, a built-in function or a name, as Metal spells it.
std::string ToMetalWord(std::string_view word);
std::string GetMetalSamplerName(std::string_view textureName);
bool IsPrecisionQualifier(std::string_view word);
