/*
 * Makes shaders and materials from text, and stands in for GPU programs where nothing can compile
 * them. MakeShader first sees to what shaders rely on, an error shader and a ScriptMapper, and
 * then creates and registers its own. FakeGpuPrograms registers a maker of programs that read
 * their parameters from the source text and draw nothing.
 */
#include "Tests/Support/TestShaders.h"
#include "Runtime/GfxDevice/Programs/GpuProgram.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include <sstream>

static Shader* CreateAwake(std::string_view text) {
    auto* shader = CreateObjectAsleep<Shader>();
    // The text has to be there before the shader wakes.
    shader->SetScript(text);
    shader->AwakeAfterLoad(kAwakeCreated);
    return shader;
}

Shader* MakeShader(std::string_view text) {
    if (!Shader::GetErrorShader()) {
        // Made with CreateAwake, as MakeShader would find no error shader yet and call itself
        // without end.
        Shader* errorShader = CreateAwake(R"(Shader "Hidden/Error" { SubShader { Pass { Color (1, 0, 1, 1) } } })");
        errorShader->SetHideFlags(kHideAndDontSave);
        Shader::SetErrorShader(errorShader);
    }
    if (!GetManagerInSlot(ManagerSlot::ScriptMapper))
        SetManagerInSlot(ManagerSlot::ScriptMapper, CreateObject<ScriptMapper>());
    Shader* shader = CreateAwake(text);
    GetScriptMapper().AddShader(shader->GetInstanceID(), shader->GetName());
    return shader;
}

Material* MakeMaterial(std::string_view shaderText) { return Material::CreateMaterial(MakeShader(shaderText), 0); }

namespace {
class FakeGpuProgram : public GpuProgram {
public:
    FakeGpuProgram(std::string_view text, CreateGpuProgramOutput& output) {
        m_Type = kGpuProgramGLES;
        m_NotSupported = text.find("#error") != text.npos;
        GpuProgramParameters& parameters = output.CreateParams();
        std::istringstream words{std::string(text)};
        int location = 0, unit = 0;
        // Reads words split at white space. "uniform vec4 _Color;" gives the type vec4 and the
        // name "_Color", once the semicolon is cut off. The type has to follow "uniform" directly,
        // so a precision word in between would be taken for it. Textures count their units apart
        // from the locations of the other uniforms.
        for (std::string word, type, name; words >> word;) {
            if (word != "uniform" || !(words >> type >> name)) continue;
            name = name.substr(0, name.find(';'));
            if (type == "sampler2D")
                parameters.AddTextureParam(unit++, -1, name.c_str(), kTexDim2D, output.propertyUsage);
            else if (type == "mat4")
                parameters.AddMatrixParam(location++, kShaderParamFloat, name.c_str(), 4, 4, -1, output.propertyUsage);
            else
                parameters.AddVectorParam(location++, kShaderParamFloat, type == "float" ? 1 : 4, name.c_str(), -1,
                                          output.propertyUsage);
        }
    }
    void ApplyGpuProgram(const GpuProgramParameters&, const uint8_t*) override {}
};
} // namespace

FakeGpuPrograms::FakeGpuPrograms() {
    RegisterGpuProgramKind(kGfxRendererOpenGLES20,
                           [](std::string_view text, CreateGpuProgramOutput& output) -> GpuProgram* {
                               return new FakeGpuProgram(text, output);
                           });
}
// Clears the maker instead of bringing back an earlier one, so two of these objects mustn't
// overlap in time.
FakeGpuPrograms::~FakeGpuPrograms() { RegisterGpuProgramKind(kGfxRendererOpenGLES20, nullptr); }
