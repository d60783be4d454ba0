/*
 * Turns GLSL words into Metal ones and supplies GLSL built-ins that Metal lacks. Translate goes
 * through the text token by token and records in m_Mentioned the names that it meets. GetHelpers
 * reads that record to define only the built-ins in use, so all code must be translated before it
 * is called. The tables tie the two together: NeedsPrefix makes each built-in listed in them take
 * the "xlat_" name under which its helper is defined.
 */
#include "Packer/Shaders/Metal/MetalWords.h"
#include "Packer/Shaders/ShaderSource.h"
#include "Runtime/Core/Text/Format.h"
#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace {
/// A texture lookup of GLSL. A Metal function named "xlat_" and the name replaces it; fragments may add a mip bias.
struct Lookup {
    const char *name, *texture, *parameters, *arguments;
    bool takesBias = false;
};
// Rows with the same name become overloads of one Metal function, told apart by their parameters:
// texture2DProj divides a vec3 by its z and a vec4 by its w.
constexpr Lookup kLookups[] = {
    {"texture2D", "texture2d", "float2 c", "c", true},
    {"texture2DProj", "texture2d", "float3 c", "c.xy / c.z", true},
    {"texture2DProj", "texture2d", "float4 c", "c.xy / c.w", true},
    {"texture2DLod", "texture2d", "float2 c, float l", "c, level(l)"},
    {"textureCube", "texturecube", "float3 c", "c", true},
    {"textureCubeLod", "texturecube", "float3 c, float l", "c, level(l)"},
    {"shadow2DEXT", "depth2d", "float3 c", "c.xy, c.z"},
    {"shadow2DProjEXT", "depth2d", "float4 c", "c.xy / c.w, c.z / c.w"},
};
constexpr std::pair<const char*, const char*> kComparisons[] = {
    {"lessThan", "<"},          {"lessThanEqual", "<="}, {"greaterThan", ">"},
    {"greaterThanEqual", ">="}, {"equal", "=="},         {"notEqual", "!="},
};
// Being macros, these work for scalars and vectors alike. The mod of -1 and 3 is -1 - 3 * floor(-1
// / 3) = 2, where fmod would give -1.
constexpr std::pair<const char*, const char*> kMacros[] = {
    {"mod", "(x, y) ((x) - (y) * floor((x) / (y)))"}, // Metal's fmod rounds toward zero
    {"radians", "(x) ((x) * 0.017453292)"},
    {"degrees", "(x) ((x) * 57.29578)"},
};

/// Words that get the prefix "xlat_": Metal's own, and the functions above.
bool NeedsPrefix(std::string_view word) {
    static const std::unordered_set<std::string_view> s_Words = [] {
        std::unordered_set<std::string_view> words = {
            "vertex", "fragment", "kernel", "constant", "device",  "thread",   "threadgroup", "sampler", "level",
            "bias",   "saturate", "rsqrt",  "new",      "delete",  "operator", "private",     "auto",    "signed",
            "char",   "and",      "or",     "metal",    "texture", "float2",   "float3",      "float4",  "half4"};
        for (const Lookup& lookup : kLookups) words.insert(lookup.name);
        for (const auto& [name, symbol] : kComparisons) words.insert(name);
        for (const auto& [name, definition] : kMacros) words.insert(name);
        return words;
    }();
    return s_Words.contains(word);
}

/// For the text that follows a function's name: whether the call has more than one argument.
bool HasSeveralArguments(std::string_view text) {
    // The call's own arguments are at depth 1. "(a, b)" has a comma there; in "(f(a, b))" the
    // comma is at depth 2, and the scan ends at the last bracket.
    int depth = 0;
    for (char c : text) {
        depth += (c == '(') - (c == ')');
        if (c == ',' && depth == 1) return true;
        if (c == ')' && depth == 0) break;
    }
    return false;
}
} // namespace

std::string ToMetalWord(std::string_view word) {
    // clang-format off
    static const std::unordered_map<std::string_view, const char*> s_Spellings = {
        {"vec2", "float2"}, {"vec3", "float3"}, {"vec4", "float4"},
        {"ivec2", "int2"}, {"ivec3", "int3"}, {"ivec4", "int4"},
        {"bvec2", "bool2"}, {"bvec3", "bool3"}, {"bvec4", "bool4"},
        {"mat2", "float2x2"}, {"mat3", "float3x3"}, {"mat4", "float4x4"},
        {"sampler2D", "texture2d<float>"}, {"sampler3D", "texture3d<float>"}, {"samplerCube", "texturecube<float>"},
        {"sampler2DShadow", "depth2d<float>"},
        {"inversesqrt", "rsqrt"}, {"dFdx", "dfdx"}, {"dFdy", "dfdy"}, {"discard", "discard_fragment()"},
    };
    // clang-format on
    if (const auto spelling = s_Spellings.find(word); spelling != s_Spellings.end()) return spelling->second;
    // The table goes first: inversesqrt becomes Metal's rsqrt, while a shader's own rsqrt becomes
    // xlat_rsqrt, so the two don't clash.
    return (NeedsPrefix(word) ? "xlat_" : "") + std::string(word);
}

std::string GetMetalSamplerName(std::string_view textureName) { return "_mtlsmp_" + std::string(textureName); }

bool IsPrecisionQualifier(std::string_view word) { return word == "lowp" || word == "mediump" || word == "highp"; }

std::string MetalWordTranslator::Translate(std::string_view glsl) {
    std::string metal;
    // Local to one call, so a function's sampler parameters are forgotten after its declaration,
    // whereas m_Textures holds for the whole stage.
    std::set<std::string_view> textureParameters;
    bool isReference = false; // the word before was "out" or "inout", so the next type is passed by reference
    bool dropsBlanks = false; // the word before was left out, with the blanks that follow it
    for (std::string_view previous, token; !glsl.empty(); previous = token) {
        const std::string_view before = glsl;
        token = TakeGlslToken(glsl);
        if (!std::exchange(dropsBlanks, false)) metal += before.substr(0, before.size() - glsl.size() - token.size());
        if (token.empty() || !IsIdentifierCharacter(token[0])) {
            metal += token;
            continue;
        }
        // For "inout highp vec4 c", inout sets isReference, highp leaves it set, and vec4 uses it
        // up: "thread float4& c".
        if (IsPrecisionQualifier(token) || token == "in" || token == "out" || token == "inout") {
            isReference |= token == "out" || token == "inout";
            dropsBlanks = true;
            continue;
        }
        // A name after a dot is a member or a swizzle, and must not keep a global of the same name
        // in use.
        if (previous != ".") m_Mentioned.insert(token);
        if (std::exchange(isReference, false)) {
            metal += "thread " + ToMetalWord(token) + '&';
            continue;
        }
        // GLSL's atan also has a form with two arguments, which Metal calls atan2. At this point
        // glsl starts right behind the name.
        metal += token == "atan" && HasSeveralArguments(glsl) ? "atan2" : ToMetalWord(token);
        // Sampler types are spelled as templates in Metal, so the '>' tells them from a variable
        // that merely starts with "sampler". "sampler2D map" becomes "texture2d<float> map,
        // sampler _mtlsmp_map", and a later map becomes "map, _mtlsmp_map".
        const bool isTextureParameter = previous.starts_with("sampler") && ToMetalWord(previous).ends_with('>');
        if (isTextureParameter) {
            textureParameters.insert(token);
            metal += ", sampler " + GetMetalSamplerName(token);
        } else if (m_Textures.contains(token) || textureParameters.contains(token)) {
            metal += ", " + GetMetalSamplerName(token);
        }
    }
    return metal;
}

static std::string GetLookupHelper(const Lookup& lookup, bool withBias) {
    // Depth comparisons sample with _mtl_shadow. The sampler passed in stays a parameter, because
    // Translate adds it to these calls too.
    const bool compares = std::string_view(lookup.texture) == "depth2d";
    return FormatString("%s xlat_%s(%s<float> t, sampler _mtl_s, %s%s) { return t.%s, %s%s); }\n",
                        compares ? "float" : "float4", lookup.name, lookup.texture, lookup.parameters,
                        withBias ? ", float b" : "", compares ? "sample_compare(_mtl_shadow" : "sample(_mtl_s",
                        lookup.arguments, withBias ? ", bias(b)" : "");
}

static std::string GetComparisonHelper(const char* name, const char* symbol, int size) {
    // lessThan at size 2 returns bool2(a[0] < b[0], a[1] < b[1]).
    std::string components;
    for (int i = 0; i < size; ++i) components += FormatString("%sa[%d] %s b[%d]", i ? ", " : "", i, symbol, i);
    return FormatString("bool%d xlat_%s(float%d a, float%d b) { return bool%d(%s); }\n", size, name, size, size, size,
                        components.c_str());
}

std::string MetalWordTranslator::GetHelpers(bool isFragmentStage) const {
    std::string helpers;
    if (Mentions("shadow2DEXT") || Mentions("shadow2DProjEXT"))
        helpers += "constexpr sampler _mtl_shadow(address::clamp_to_edge, filter::linear, compare_func::less_equal);\n";
    for (const Lookup& lookup : kLookups) {
        if (!Mentions(lookup.name)) continue;
        helpers += GetLookupHelper(lookup, false);
        if (lookup.takesBias && isFragmentStage) helpers += GetLookupHelper(lookup, true);
    }
    for (const auto& [name, symbol] : kComparisons)
        for (int size = 2; size <= 4 && Mentions(name); ++size) helpers += GetComparisonHelper(name, symbol, size);
    // A definition starts with its parameter list. No blank may come between that and the name, or
    // the macro would take no arguments.
    for (const auto& [name, definition] : kMacros)
        if (Mentions(name)) helpers += FormatString("#define xlat_%s%s\n", name, definition);
    return helpers;
}
