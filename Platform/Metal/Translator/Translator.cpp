/*
 * Builds one GLSL shader for each entry function of a Metal source. The source is split into
 * declarations once, and a new EntryTranslator works through them for each entry. It takes the
 * parameters first, then the outputs, and gathers globals, locals and results as text along the
 * way. Finally it joins these with the other declarations and the entry's body, as the writer
 * rewrites them. A Mistake thrown on this path ends the whole translation and becomes the error
 * message.
 */
#include "Platform/Metal/Translator/Translator.h"
#include "Platform/Metal/Translator/GlslWriter.h"
#include <algorithm>

namespace Mtl {
using namespace Syntax;

namespace {
// The #version line has to come first in a shader, so the string begins with it and the rest is
// appended. GLSL ES has no default precision for floats in fragment shaders, nor for 3D and shadow
// samplers. A 2D shadow lookup takes the depth to compare as its third coordinate.
constexpr std::string_view kPrelude = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler3D;
precision highp samplerCube;
precision highp sampler2DShadow;
#define saturate(x) clamp(x, 0.0, 1.0)
#define mtlSampleCompare(image, coord, depth) texture(image, vec3(coord, depth))
)";

bool IsEntry(const Declaration& declaration) {
    const std::string_view first = declaration.tokens[0].text;
    return declaration.kind == Declaration::kFunction && (first == "vertex" || first == "fragment");
}

// Returns null for an attribute that isn't built in, and the callers then look for another source.
// gl_FragCoord needs no turning: OpenGL counts rows from the lowest, which is row 0 of the
// upside-down image.
const char* FindBuiltinInput(std::string_view attribute) {
    if (attribute == "position") return "gl_FragCoord";
    if (attribute == "point_coord") return "vec2(gl_PointCoord.x, 1.0 - gl_PointCoord.y)"; // drawn upside down
    return attribute == "front_facing" ? "gl_FrontFacing" : nullptr;
}

/// Makes a shader of one entry function: "vertex Output name(parameters) { body }". Its parameters become locals and
/// uniforms, and main hands what it returns to the outputs.
class EntryTranslator {
public:
    // The entry's first four tokens are the stage, the return type, the name and "(". The
    // declarations and the entry are not copied and must outlive this object.
    EntryTranslator(Tokens source, std::span<const Declaration> declarations, const Declaration& entry)
        : m_Declarations(declarations),
          m_Entry(entry),
          m_Writer(source) {
        m_Shader.name = At(entry.tokens, 2);
        m_Shader.stage = entry.tokens[0].text == "vertex" ? Stage::Vertex : Stage::Fragment;
    }

    // Call it once, as it moves the shader out. Parameters have to be added before any declaration
    // is written, since they register renames and put texture uniforms straight into the writer's
    // text.
    TranslatedShader Translate() {
        m_Writer.text = kPrelude;
        for (Tokens parameter : SplitList(GetBracketed(m_Entry.tokens, 3))) AddParameter(ParseVariable(parameter));
        const std::string_view outputType = At(m_Entry.tokens, 1);
        for (const Variable& member : GetMembers(outputType)) AddOutput(member);

        for (const Declaration& declaration : m_Declarations)
            if (!IsEntry(declaration)) m_Writer.Write(declaration);
        // The globals follow the structures, because buffer uniforms have structure types. GLSL's
        // main takes and returns nothing, so the body goes into mtlEntry, which can still return a
        // structure, and main copies its members to the outputs.
        m_Writer.text += m_Globals + Word(outputType) + " mtlEntry() {\n" + m_Locals;
        m_Writer.Write(m_Entry.body);
        m_Writer.text += "\n}\nvoid main() {\n" + Word(outputType) + " result = mtlEntry();\n" + m_Results + "}\n";
        m_Shader.glsl = std::move(m_Writer.text);
        return std::move(m_Shader);
    }

private:
    bool IsVertex() const { return m_Shader.stage == Stage::Vertex; }
    std::string Word(std::string_view word) const { return m_Writer.TranslateWord(word); }

    // Throws for a type that isn't a structure of the source, so an entry function that returns a
    // plain float4 is refused.
    std::vector<Variable> GetMembers(std::string_view type) const {
        for (const Declaration& declaration : m_Declarations) {
            if (declaration.kind != Declaration::kStructure || At(declaration.tokens, 1) != type) continue;
            std::vector<Variable> members;
            for (const Declaration& member : SplitDeclarations(declaration.body))
                members.push_back(ParseVariable(member.tokens));
            return members;
        }
        throw Mistake{"there is no structure '" + std::string(type) + "'"};
    }

    static std::string GetIndex(const Variable& variable, int count) {
        if (variable.index >= count) throw Mistake{"the index of '" + std::string(variable.name) + "' is too large"};
        return std::to_string(variable.index);
    }

    /// Uniforms of both stages share one namespace, so each name includes its stage.
    std::string RenameAsUniform(const Variable& parameter, const char* kind, int count) {
        // Buffer 1 of a fragment function becomes mtlFragmentBuffer1, for example.
        const std::string name =
            std::string(IsVertex() ? "mtlVertex" : "mtlFragment") + kind + GetIndex(parameter, count);
        m_Writer.Rename(parameter.name, name);
        return name;
    }

    /// Declares an input or output of the stage as a global, and returns its name.
    std::string Declare(const std::string& qualifiers, const char* prefix, const Variable& member) {
        const std::string name = prefix + std::string(member.name);
        const std::string size = member.arraySize ? '[' + std::to_string(member.arraySize) + ']' : "";
        m_Globals += qualifiers + Word(member.type) + ' ' + name + size + ";\n";
        return name;
    }

    void AddParameter(const Variable& parameter) {
        if (parameter.attribute == "stage_in") return AddInputs(parameter);
        if (parameter.attribute == "buffer") return AddBuffer(parameter);
        if (parameter.attribute == "texture") return AddTexture(parameter);
        if (parameter.attribute == "sampler") return;
        const char* builtin = FindBuiltinInput(parameter.attribute);
        if (!builtin) throw Mistake{"nothing feeds the parameter '" + std::string(parameter.name) + "'"};
        m_Locals += Word(parameter.type) + ' ' + Word(parameter.name) + " = " + builtin + ";\n";
    }

    // The parameter becomes a local structure that is filled member by member, so the body can
    // read it as before.
    void AddInputs(const Variable& parameter) {
        m_Locals += Word(parameter.type) + ' ' + Word(parameter.name) + ";\n";
        for (const Variable& member : GetMembers(parameter.type))
            m_Locals += Word(parameter.name) + '.' + Word(member.name) + " = " + DeclareInput(member) + ";\n";
    }

    std::string DeclareInput(const Variable& member) {
        if (const char* builtin = FindBuiltinInput(member.attribute)) return builtin;
        // Vertex outputs and fragment inputs share this prefix and are linked by name, so a member
        // must be named alike in both structures.
        if (!IsVertex()) return Declare("in ", "mtlVarying", member);
        if (member.attribute != "attribute") throw Mistake{"'" + std::string(member.name) + "' has no attribute index"};
        const std::string location = GetIndex(member, kMaxVertexAttributes);
        m_Shader.attributeMask |= 1u << member.index;
        return Declare("layout(location = " + location + ") in ", "mtlAttribute", member);
    }

    void AddOutput(const Variable& member) {
        const std::string value = "result." + Word(member.name);
        std::string target;
        if (member.attribute == "position") { // drawn upside down, with depths from -1 to 1 in place of 0 to 1
            // Metal's clip space has z from 0 to w, and OpenGL's from -w to w. So z becomes 2z -
            // w, which turns 0 into -w and leaves w as it is.
            m_Results += "gl_Position = " + value + " * vec4(1.0, -1.0, 2.0, 1.0);\ngl_Position.z -= gl_Position.w;\n";
            return;
        }
        if (member.attribute == "point_size")
            target = "gl_PointSize";
        else if (IsVertex())
            target = Declare("out ", "mtlVarying", member);
        else
            target =
                Declare("layout(location = " + GetIndex(member, kMaxColorAttachments) + ") out ", "mtlColor", member);
        m_Results += target + " = " + value + ";\n";
    }

    // Records where each member lies in the buffer, by the rules of ValueType. After a float at 0
    // the offset is 4; a float3 is then aligned to 16 and takes 16 bytes, so the buffer's size is
    // 32. An array gives one value for each element.
    void AddBuffer(const Variable& parameter) {
        const std::string name = RenameAsUniform(parameter, "Buffer", kMaxBuffers);
        m_Globals += "uniform " + Word(parameter.type) + ' ' + name + ";\n";
        int offset = 0;
        for (const Variable& member : GetMembers(parameter.type)) {
            const std::optional<ValueType> type = ValueType::FromName(member.type);
            if (!type) throw Mistake{"a buffer can't hold a '" + std::string(member.type) + "'"};
            offset = type->Align(offset);
            // The size is 0 for a member that is no array, which still needs one pass.
            for (int i = 0; i < std::max(member.arraySize, 1); ++i, offset += type->GetSize()) {
                const std::string element = member.arraySize ? '[' + std::to_string(i) + ']' : "";
                m_Shader.values.push_back({name + '.' + Word(member.name) + element, parameter.index, offset, *type});
            }
        }
        m_Shader.bufferSizes[parameter.index] = offset;
    }

    void AddTexture(const Variable& parameter) {
        const TextureKind* kind = FindTextureKind(parameter.type);
        if (!kind) throw Mistake{"'" + std::string(parameter.type) + "' is no kind of texture"};
        const std::string name = RenameAsUniform(parameter, "Texture", kMaxTextures);
        // Not among m_Globals: it has to precede the functions that read it.
        m_Writer.text += "uniform " + std::string(kind->glslName) + ' ' + name + ";\n";
        m_Shader.textures.push_back({name, parameter.index, kind->type, kind->isDepth});
    }

    const std::span<const Declaration> m_Declarations;
    const Declaration& m_Entry;
    GlslWriter m_Writer;
    TranslatedShader m_Shader;
    // Text for three places: ahead of mtlEntry, at the start of its body, and in main after the
    // call.
    std::string m_Globals, m_Locals, m_Results;
};
} // namespace

std::vector<TranslatedShader> TranslateToGlsl(std::string_view source, std::string& error) {
    try {
        // The tokens must stay alive while the declarations are in use, but the shaders own their
        // strings and can outlive both. A source without entry functions gives an empty result and
        // leaves the error as it was.
        const std::vector<Token> tokens = Tokenize(source);
        const std::vector<Declaration> declarations = SplitDeclarations(tokens);
        std::vector<TranslatedShader> shaders;
        for (const Declaration& declaration : declarations)
            if (IsEntry(declaration)) shaders.push_back(EntryTranslator(tokens, declarations, declaration).Translate());
        return shaders;
    } catch (const Mistake& mistake) {
        error = mistake.message;
        return {};
    }
}
} // namespace Mtl
