/*
 * Builds a Metal vertex and a Metal fragment function from the two GLSL stages. Each MetalStage
 * does its work in the constructor: it separates globals from code, translates the code, drops the
 * globals that the code doesn't mention, and sorts the rest into strings for structures, arguments
 * and statements. GetText and GetStatements then only join those strings. The vertex stage needs
 * one more step in between, AddOutputsFor, because its outputs depend on the varyings that the
 * fragment stage kept.
 */
#include "Packer/Shaders/Metal/MetalDialect.h"
#include "Packer/Shaders/Metal/MetalWords.h"
#include "Packer/Shaders/ShaderSource.h"
#include "Packer/Shaders/StageText.h"
#include "Platform/Metal/ValueType.h"
#include <algorithm>

namespace {
/// An attribute, a uniform or a varying.
struct Global {
    // Views into the stage's GLSL, which has to outlive the MetalStage that holds them.
    std::string_view storage, type, name;
    int arraySize = 0; // 0 for no array

    bool IsTexture() const { return type.starts_with("sampler"); }
    std::string Declare() const {
        return ToMetalWord(type) + ' ' + ToMetalWord(name) + (arraySize ? '[' + std::to_string(arraySize) + ']' : "");
    }
};

/// Adds the variables of a declaration like "uniform lowp vec4 a, b[2];". Returns false for any other declaration.
bool ParseGlobals(std::string_view text, std::vector<Global>& globals) {
    const std::string_view storage = TakeGlslToken(text);
    if (storage != "attribute" && storage != "uniform" && storage != "varying") return false;
    std::string_view type = TakeGlslToken(text);
    if (IsPrecisionQualifier(type)) type = TakeGlslToken(text);
    constexpr long kArraySizeMask = 0xFFF; // keeps the size of a malformed array small
    // A name follows the type or a comma, hence the "," to start with, and a size follows "[". For
    // "vec4 a, b[2];" a and b are added, then 2 goes to b, the last one added.
    std::string_view previous = ",";
    for (std::string_view token = TakeGlslToken(text); !token.empty(); previous = token, token = TakeGlslToken(text)) {
        if (previous == ",") globals.push_back({storage, type, token});
        if (previous == "[")
            globals.back().arraySize = int(strtol(std::string(token).c_str(), nullptr, 10) & kArraySizeMask);
    }
    return true;
}

/// The mesh's channel that an attribute's name stands for; null for none.
const char* FindChannel(std::string_view attribute) {
    static constexpr std::pair<std::string_view, const char*> kChannels[] = {{"_glesVertex", "vertex"},
                                                                             {"_glesNormal", "normal"},
                                                                             {"_glesColor", "color"},
                                                                             {"_glesMultiTexCoord0", "texcoord"},
                                                                             {"_glesMultiTexCoord1", "texcoord1"},
                                                                             {"_glesTANGENT", "tangent"}};
    for (const auto& [name, channel] : kChannels)
        if (name == attribute) return channel;
    return nullptr;
}

// At offset 16, a vec4 gives "Vector 16 [_Color] 4", an int "ScalarInt 16 [n]", a float "Float 16
// [x]" and a mat4 "Matrix 16 [m] 4". A matrix of two columns gets no statement, though AddUniform
// still counts its bytes.
std::string GetParameterStatement(const Mtl::ValueType& type, int offset, const std::string& name) {
    const std::string place = ' ' + std::to_string(offset) + " [" + name + ']';
    if (type.columns > 1) return type.columns == 2 ? "" : "Matrix" + place + ' ' + std::to_string(type.columns) + '\n';
    const std::string scalar = type.scalar == Mtl::ValueType::kInt    ? "Int"
                               : type.scalar == Mtl::ValueType::kBool ? "Bool"
                                                                      : "";
    if (type.rows == 1) return (scalar.empty() ? "Float" : "Scalar" + scalar) + place + '\n';
    return "Vector" + scalar + place + ' ' + std::to_string(type.rows) + '\n';
}

/// Builds one stage's Metal text, and the ShadeWork statements that declare its parameters.
class MetalStage {
public:
    MetalStage(std::string_view glsl, bool isVertex) : m_IsVertex(isVertex) {
        // Code is set aside until all textures are known, because the translator has to add a
        // sampler behind each of their names.
        std::vector<std::string_view> code;
        for (std::string_view declaration : SplitGlslDeclarations(glsl))
            if (!ParseGlobals(declaration, m_Globals)) code.push_back(declaration);
        for (const Global& global : m_Globals)
            if (global.IsTexture()) m_Words.AddTexture(global.name);
        for (std::string_view declaration : code)
            if (!declaration.starts_with("precision ") && !declaration.starts_with("#extension"))
                (m_Code += m_Words.Translate(declaration)) += '\n';

        // Only after the translation is it known which names the code mentions. Indices and
        // offsets are handed out after this, so unused globals take none.
        std::erase_if(m_Globals, [this](const Global& global) { return !m_Words.Mentions(global.name); });
        for (const Global& global : m_Globals) AddGlobal(global);
        AddBuiltins();
    }

    /// Every varying that the fragment stage mentions has to come from here, written or not.
    void AddOutputsFor(const MetalStage& fragment) {
        for (const Global& varying : fragment.m_Globals) {
            if (varying.storage != "varying") continue;
            m_Outputs += "  " + varying.Declare() + ";\n";
            // A varying that the vertex stage doesn't mention has no member in its xlatMtlProgram,
            // so the output is declared but nothing is copied to it.
            if (std::ranges::count(m_Globals, varying.name, &Global::name)) AddResult(ToMetalWord(varying.name));
        }
    }

    std::string GetStatements() const {
        if (!m_UniformBytes) return m_Bindings;
        return m_Bindings + "ConstBuffer \"$Globals\" " + std::to_string(m_UniformBytes) + '\n' + m_Parameters;
    }

    std::string GetText() const {
        std::string text = m_IsVertex ? "metal_vs\n" : "metal_fs\n";
        text += "#include <metal_stdlib>\nusing namespace metal;\n" + m_Words.GetHelpers(!m_IsVertex);
        text += "struct xlatMtlShaderInput {\n" + m_Inputs + "};\n";
        text += "struct xlatMtlShaderOutput {\n";
        text += m_IsVertex ? "  float4 gl_Position [[position]];\n" : "  half4 _glesFragData_0 [[color(0)]];\n";
        text += m_Outputs + "};\nstruct xlatMtlShaderUniform {\n" + m_Uniforms + "};\n";
        // The filled members come first, in the order of m_Values, since the braces below
        // initialise members by position. The others have no value there.
        text += "struct xlatMtlProgram {\n" + m_FilledMembers + m_OtherMembers + m_Code + "};\n";
        text += m_IsVertex ? "vertex" : "fragment";
        text += " xlatMtlShaderOutput xlatMtlMain (xlatMtlShaderInput _mtl_i [[stage_in]], "
                "constant xlatMtlShaderUniform& _mtl_u [[buffer(0)]]" +
                m_Arguments + ") {\n";
        text += "  xlatMtlProgram _mtl_p = {" + m_Values + "};\n  xlatMtlShaderOutput _mtl_o;\n";
        // "vertex" and "fragment" are keywords of Metal, so ToMetalWord has given the stage's
        // function the prefix "xlat_".
        text += m_IsVertex ? "  _mtl_o.gl_Position = _mtl_p.xlat_vertex();\n"
                           : "  _mtl_o._glesFragData_0 = half4(_mtl_p.xlat_fragment());\n";
        return text + m_Results + "  return _mtl_o;\n}\n";
    }

private:
    // Both strings have to grow together, or later values would land in the wrong members.
    void AddMember(const std::string& declaration, const std::string& value) {
        m_FilledMembers += declaration + ";\n";
        m_Values += (m_Values.empty() ? "" : ", ") + value;
    }

    void AddMemberFrom(const char* structure, const Global& global) {
        const std::string value = structure + ToMetalWord(global.name);
        std::string elements;
        // An array can't be initialised from another array, so it is copied by element: b[2] gives
        // {_mtl_u.b[0], _mtl_u.b[1]}.
        for (int i = 0; i < global.arraySize; ++i) elements += (i ? ", " : "") + value + '[' + std::to_string(i) + ']';
        AddMember(global.Declare(), global.arraySize ? '{' + elements + '}' : value);
    }

    void AddArgument(const std::string& type, const std::string& name, const std::string& attribute) {
        // The leading comma continues the entry function's list after _mtl_u.
        m_Arguments += ",\n  " + type + ' ' + name + " [[" + attribute + "]]";
        AddMember(type + ' ' + name, name);
    }

    void AddResult(const std::string& name) { m_Results += "  _mtl_o." + name + " = _mtl_p." + name + ";\n"; }

    void AddGlobal(const Global& global) {
        // Samplers are declared as uniforms as well, so they have to be caught first.
        if (global.IsTexture()) return AddTexture(global);
        if (global.storage == "uniform") return AddUniform(global);
        const char* channel = global.storage == "attribute" ? FindChannel(global.name) : nullptr;
        if (m_IsVertex && !channel) { // a varying, or an attribute that no mesh has
            m_OtherMembers += global.Declare() + ";\n";
            return;
        }
        // One number ties the Bind statement to the input: the first attribute kept gives ATTR0
        // and [[attribute(0)]]. A fragment's varying has no number and is matched with the vertex
        // output by its name.
        const std::string index = channel ? std::to_string(m_AttributeCount++) : "";
        if (channel) m_Bindings += std::string("Bind \"") + channel + "\" ATTR" + index + '\n';
        m_Inputs += "  " + global.Declare() + (channel ? " [[attribute(" + index + ")]];\n" : ";\n");
        AddMemberFrom("_mtl_i.", global);
    }

    void AddTexture(const Global& texture) {
        // The statement, the texture and its sampler share one index, so a second texture _BumpMap
        // gives "SetTexture 1 [_BumpMap] 2D 1", texture(1) and sampler(1).
        const std::string index = std::to_string(m_TextureCount++);
        const char* dimension = texture.type == "samplerCube" ? "CUBE" : texture.type == "sampler3D" ? "3D" : "2D";
        m_Bindings += "SetTexture " + index + " [" + std::string(texture.name) + "] " + dimension + ' ' + index + '\n';
        AddArgument(ToMetalWord(texture.type), ToMetalWord(texture.name), "texture(" + index + ')');
        AddArgument("sampler", GetMetalSamplerName(texture.name), "sampler(" + index + ')');
    }

    /// The elements of an array are properties of their own, named with their index.
    void AddUniform(const Global& uniform) {
        m_Uniforms += "  " + uniform.Declare() + ";\n";
        AddMemberFrom("_mtl_u.", uniform);
        const std::optional<Mtl::ValueType> type = Mtl::ValueType::FromName(ToMetalWord(uniform.type));
        if (!type) return; // the device says so when it compiles the text
        // A float at 0 ends at 4; a vec4 after it moves up to 16, as Metal aligns float4 to 16
        // bytes. If that is an array c[2], c0 is at 16, c1 at 32, and m_UniformBytes ends at 48.
        // The offsets have to follow the order of the members in m_Uniforms.
        m_UniformBytes = type->Align(m_UniformBytes);
        for (int i = 0; i < std::max(uniform.arraySize, 1); ++i, m_UniformBytes += type->GetSize()) {
            const std::string name = std::string(uniform.name) + (uniform.arraySize ? std::to_string(i) : "");
            m_Parameters += GetParameterStatement(*type, m_UniformBytes, name);
        }
    }

    void AddBuiltins() {
        // AddArgument doesn't fit here, because the argument and the member differ in name:
        // gl_FragCoord is filled from "_mtl_position [[position]]".
        auto addInput = [this](const std::string& type, const char* name, const std::string& attribute) {
            if (!m_Words.Mentions(name)) return;
            m_Arguments += ",\n  " + type + " _mtl_" + attribute + " [[" + attribute + "]]";
            AddMember(type + ' ' + name, "_mtl_" + attribute);
        };
        addInput("float4", "gl_FragCoord", "position");
        addInput("float2", "gl_PointCoord", "point_coord");
        addInput("bool", "gl_FrontFacing", "front_facing");
        // The point size is a result, not an input: a member with no value to fill in, copied to
        // the output after the call.
        if (!m_Words.Mentions("gl_PointSize")) return;
        m_OtherMembers += "float gl_PointSize;\n";
        m_Outputs += "  float gl_PointSize [[point_size]];\n";
        AddResult("gl_PointSize");
    }

    const bool m_IsVertex;
    MetalWordTranslator m_Words;
    std::vector<Global> m_Globals;
    // The next free index or offset; m_UniformBytes ends up as the size of the constant buffer.
    int m_AttributeCount = 0, m_TextureCount = 0, m_UniformBytes = 0;

    std::string m_Inputs, m_Outputs, m_Uniforms;         // members of the entry function's structures
    std::string m_FilledMembers, m_OtherMembers, m_Code; // members of xlatMtlProgram: initialised, others, functions
    std::string m_Arguments, m_Values, m_Results;        // parts of the entry function
    std::string m_Bindings, m_Parameters;                // ShadeWork statements
};
} // namespace

ShaderDialect::Texts TranslateToMetal(const std::string& vertex, const std::string& fragment) {
    MetalStage vertexStage(vertex, true);
    const MetalStage fragmentStage(fragment, false);
    // Has to come before the vertex stage's GetText, whose output structure would otherwise lack
    // the varyings.
    vertexStage.AddOutputsFor(fragmentStage);
    return {vertexStage.GetText(), fragmentStage.GetText(), vertexStage.GetStatements(), fragmentStage.GetStatements()};
}
