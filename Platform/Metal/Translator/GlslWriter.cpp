/*
 * Rewrites Metal tokens as GLSL and appends them to the text. For each position, WritePhrase tries
 * the patterns that span several tokens and returns how many it used up; a token that no pattern
 * takes is translated as a single word. Separate samplers vanish, because GLSL joins them with
 * their textures, and a structure with functions dissolves into globals. That structure has to be
 * written before its instance, since WriteInstance needs the members recorded on the way. Source
 * that can't be expressed throws a Mistake.
 */
#include "Platform/Metal/Translator/GlslWriter.h"
#include "Platform/Metal/ValueType.h"
#include <algorithm>

namespace Mtl {
using namespace Syntax;

const TextureKind* FindTextureKind(std::string_view metalName) {
    static constexpr TextureKind kKinds[] = {
        {"texture2d", "sampler2D", TextureType::Type2D, false},
        {"texture3d", "sampler3D", TextureType::Type3D, false},
        {"texturecube", "samplerCube", TextureType::TypeCube, false},
        {"depth2d", "sampler2DShadow", TextureType::Type2D, true},
    };
    const auto kind = std::ranges::find(kKinds, metalName, &TextureKind::metalName);
    // Points into the static table, so the result stays valid; null means that the word names no
    // texture type.
    return kind == std::end(kKinds) ? nullptr : kind;
}

// GLSL allows such types only as uniforms and parameters, so they can't become ordinary globals or
// be assigned.
static bool IsOpaque(std::string_view type) { return type == "sampler" || FindTextureKind(type); }

static std::string GetGlslName(const ValueType& type) {
    if (type.columns > 1) return "mat" + std::to_string(type.rows);
    const bool isBool = type.scalar == ValueType::kBool;
    if (type.rows == 1) return type.IsFloatingPoint() ? "float" : isBool ? "bool" : "int";
    return (type.IsFloatingPoint() ? "vec" : isBool ? "bvec" : "ivec") + std::to_string(type.rows);
}

// Gathers the names of samplers before anything is written, so that CountOmitted can drop them
// from argument lists wherever they occur.
GlslWriter::GlslWriter(Tokens source) {
    for (size_t i = 0; i + 1 < source.size(); ++i)
        if (source[i].text == "sampler" && source[i + 1].text != "(") m_Samplers.insert(source[i + 1].text);
}

std::string GlslWriter::TranslateWord(std::string_view word) const {
    static constexpr std::pair<std::string_view, std::string_view> kFunctions[] = {
        {"rsqrt", "inversesqrt"}, {"atan2", "atan"}, {"dfdx", "dFdx"}, {"dfdy", "dFdy"}};
    // Reserved in GLSL, but valid names in Metal.
    static constexpr std::string_view kReserved[] = {"texture", "sample", "input", "output", "filter",
                                                     "in",      "out",    "flat",  "smooth", "layout",
                                                     "common",  "active", "patch", "main"};
    // Comes first, so a renaming wins over the rules for types, functions and reserved words.
    if (const auto renamed = m_Renamed.find(word); renamed != m_Renamed.end()) return renamed->second;
    if (const std::optional<ValueType> type = ValueType::FromName(word)) return GetGlslName(*type);
    for (const auto& [metalName, glslName] : kFunctions)
        if (word == metalName) return std::string(glslName);
    // The digit in front is what tells "0.5h", which becomes "0.5", from a name such as "length",
    // which keeps its h.
    if (word.ends_with('h') && isdigit(static_cast<unsigned char>(word[0]))) word.remove_suffix(1); // a half literal
    // Declarations and uses both pass through here, so "sample" turns into "mtl_sample" in both
    // and they still match.
    const bool isReserved = word.starts_with("gl_") || std::ranges::count(kReserved, word);
    return (isReserved ? "mtl_" : "") + std::string(word);
}

void GlslWriter::Write(const Declaration& declaration) {
    const Tokens tokens = declaration.tokens;
    if (declaration.kind == Declaration::kDirective && At(tokens, 1) == "include") return;
    if (tokens[0].text == "using" || (tokens[0].text == "constexpr" && At(tokens, 1) == "sampler")) return;
    if (declaration.kind == Declaration::kStructure)
        WriteStructure(declaration);
    else
        Write(tokens);
    text += '\n';
}

void GlslWriter::WriteStructure(const Declaration& structure) {
    const std::vector<Declaration> members = SplitDeclarations(structure.body);
    if (members.empty()) {
        // GLSL allows no empty structures.
        text += "struct " + TranslateWord(At(structure.tokens, 1)) + " { float mtlNothing; };";
        return;
    }
    // Without functions the structure is valid GLSL once its words are translated.
    if (!std::ranges::count(members, Declaration::kFunction, &Declaration::kind)) return Write(structure.tokens);

    // There is room for one class name, one list of members and one instance.
    if (!m_ClassName.empty()) throw Mistake{"only one structure may have functions"};
    m_ClassName = At(structure.tokens, 1);
    for (const Declaration& member : members) {
        // Textures and samplers are recorded too, though not written: the instance's values are
        // matched to members by position.
        if (member.kind == Declaration::kOther) m_ClassMembers.push_back(member.tokens);
        if (!IsOpaque(member.tokens[0].text)) Write(member);
    }
}

void GlslWriter::Write(Tokens tokens) {
    while (!tokens.empty()) {
        text += tokens[0].space;
        const size_t taken = WritePhrase(tokens);
        if (!taken) text += TranslateWord(tokens[0].text);
        // At least one token is consumed, or the loop would never end, and at most those left,
        // since a phrase returns a fixed count even where the tokens run out.
        tokens = tokens.subspan(std::clamp<size_t>(taken, 1, tokens.size()));
    }
}

size_t GlslWriter::CountOmitted(Tokens tokens) const {
    const std::string_view first = tokens[0].text, second = At(tokens, 1);
    // The bracketed part excludes the outer pair, hence the 2: for "[[attribute(0)]]" that makes 6
    // + 2 = 8 tokens.
    if (first == "[" && second == "[") return GetBracketed(tokens, 0).size() + 2; // "[[attribute(0)]]"
    if (first == "(" && second == "void" && At(tokens, 2) == ")" && At(tokens, 4) == ";") return 4; // "(void)unused"
    if (first == "," && second == "sampler") return 3;                    // ", sampler name" among parameters
    if (first == "," && m_Samplers.contains(second)) return 2;            // ", name" among arguments
    if ((first == "level" || first == "bias") && second == "(") return 1; // "level(2.0)": GLSL takes the plain number
    if (first == m_InstanceName && second == ".") return 2;               // "instance.": its members are globals
    return 0;
}

size_t GlslWriter::WritePhrase(Tokens tokens) {
    // Asked first, so that omitted tokens never reach the patterns below.
    if (const size_t omitted = CountOmitted(tokens)) return omitted;
    const std::string_view first = tokens[0].text, second = At(tokens, 1), third = At(tokens, 2);
    if (first == m_ClassName) return WriteInstance(tokens);
    if (second == "." && third.starts_with("sample") && At(tokens, 3) == "(") return WriteSample(tokens);
    if (first == "discard_fragment") {
        text += "discard";
        // The name and its two parentheses; the semicolon is left for the caller.
        return 3;
    }
    // "thread float3& color" becomes "inout vec3 color". The space added here separates type and
    // name even when the source has "&color".
    if (first == "thread" && third == "&") {
        text += "inout " + TranslateWord(second) + ' ';
        return 3;
    }
    const TextureKind* texture = second == "<" ? FindTextureKind(first) : nullptr;
    if (!texture) return 0;
    text += texture->glslName;
    // Skips the name, the angle brackets and the one word between them, as in "texture2d<float>".
    return 4;
}

/// "image.sample(sampler, " becomes "texture(image, ".
size_t GlslWriter::WriteSample(Tokens tokens) {
    const std::vector<Tokens> arguments = SplitList(GetBracketed(tokens, 3));
    if (arguments.size() < 2) throw Mistake{"a texture is sampled without coordinates"};
    // Only a level needs another function, as the plain one takes a bias as its optional last
    // argument.
    const bool hasLevel = At(arguments.back(), 0) == "level" && At(arguments.back(), 1) == "(";
    text += At(tokens, 2) == "sample_compare" ? "mtlSampleCompare(" : hasLevel ? "textureLod(" : "texture(";
    text += TranslateWord(tokens[0].text);
    // Skips "image.sample(" and the sampler, but not the comma after it. For "image.sample(s, uv)"
    // that is 5 tokens, and ", uv)" then follows by the normal route.
    return 4 + arguments[0].size();
}

/// "Class instance = {a, b}" assigns to the globals that the members became.
size_t GlslWriter::WriteInstance(Tokens tokens) {
    // A second instance would overwrite the globals of the first.
    if (At(tokens, 2) != "=" || !m_InstanceName.empty())
        throw Mistake{"a structure with functions is made once, from a list of values"};
    m_InstanceName = At(tokens, 1);
    const Tokens list = GetBracketed(tokens, 3);
    const std::vector<Tokens> values = SplitList(list);
    if (values.size() > m_ClassMembers.size()) throw Mistake{"a structure gets more values than it has members"};
    for (size_t i = 0; i < values.size(); ++i) {
        const Variable member = ParseVariable(m_ClassMembers[i]);
        // Its value still takes up a place in the list, but nothing is assigned.
        if (IsOpaque(member.type)) continue;
        // The constructor converts the value explicitly, as GLSL does little of that by itself. An
        // array loses its braces: "float w[2]" with "{a, b}" becomes "w = float[](a, b);".
        text += TranslateWord(member.name) + " = " + TranslateWord(member.type) + (member.arraySize ? "[](" : "(");
        Write(member.arraySize ? GetBracketed(values[i], 0) : values[i]);
        text += ");\n";
    }
    // Adds the class, the instance, the equals sign and both braces. "Class c = {a, b};" gives 3 +
    // 5 = 8 and leaves the semicolon.
    return list.size() + 5;
}
} // namespace Mtl
