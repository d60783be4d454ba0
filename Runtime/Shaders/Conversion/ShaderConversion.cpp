#include "Runtime/Shaders/Conversion/ShaderConversion.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/ShadeWork/ParseShaderText.h"
#include "Runtime/ShadeWork/ParserShader.h"
#include "Runtime/Shaders/Conversion/ChannelBindingConversion.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/ShaderLookup.h"
#include <cassert>

namespace ShadeWork {
namespace {
constexpr int kNoLine = -1;

void DeclareTexture(TexEnv& slot, const ParserTexDefault& parsed) {
    slot.dimension = slot.declaredDimension = parsed.dimension;
    slot.texGenMode = parsed.texGenMode;
    slot.defaultTextureName.Init(parsed.textureName);
    slot.identityMatrix = parsed.matrixName.empty();
    slot.matrixPropertyID = parsed.matrixName.empty() ? FastPropertyName() : FastPropertyName(parsed.matrixName);
}

CountedRef<PropertySheet> ConvertProperties(std::span<const ParserProperty> properties) {
    auto sheet = MakeCounted<PropertySheet>();
    for (const ParserProperty& property : properties) {
        const FastPropertyName name(property.name);
        switch (property.type) {
        case ParserProperty::kColor: sheet->AddColorProperty(name); [[fallthrough]];
        case ParserProperty::kVector: sheet->SetVector(name, property.value); break;
        case ParserProperty::kFloat:
        case ParserProperty::kRange: sheet->SetFloat(name, property.value.x); break;
        case ParserProperty::kTexture: DeclareTexture(sheet->GetOrCreateTexEnv(name), property.texture); break;
        }
    }
    return sheet;
}

/// Appends the passes that "Shader/PASS" names. False when there are none.
bool AddUsedPasses(const std::string& reference, SubShader::Passes& passes, ShaderLookup& lookup,
                   ShaderErrors& errors) {
    const size_t slash = reference.rfind('/');
    if (slash == std::string::npos || slash == 0) {
        errors.AddError("UsePass: unable to separate shader/passname part in '" + reference + "'", kNoLine, false);
        return false;
    }
    const size_t countBefore = passes.size();
    if (const RuntimeShader* source = lookup.FindRuntimeShader(reference.substr(0, slash)))
        source->GetSubShader(0).FindPassesByName(reference.substr(slash + 1), passes);
    if (passes.size() > countBefore) return true;
    PrintToConsole("Shader '%s': UsePass '%s' finds no pass; it takes their names in capitals, as in Diffuse/FORWARD\n",
                   CurrentShaderName.c_str(), reference.c_str());
    return false;
}

} // namespace

CountedRef<Pass> Pass::CreateFromParsed(const ParserPass& parsed, ShaderErrors& errors) {
    auto pass = MakeCounted<Pass>(Pass::kNormal);
    pass->name = parsed.state.name;
    pass->tags = parsed.state.tags;
    pass->channelBindings = ConvertChannelBindings(parsed.state.channelBindings);
    pass->stages.assign(parsed.textureStages.begin(), parsed.textureStages.end());
    pass->state.AssignParsed(parsed.state);

    PropertyUsage usage;
    for (int slot = 0; slot < kShaderStageCount; ++slot) {
        if (!parsed.programs[slot]) continue;
        CountedRef<Program> program =
            Program::CreateFromParsed(*parsed.programs[slot], parsed.state.gpuProgramID, errors, usage);
        pass->programChannelMask |= pass->state.SetProgram(slot, std::move(program));
    }

    PropertyNames& referenced = pass->referencedProperties;
    pass->state.CollectReferencedProperties(referenced);
    for (FastPropertyName name : usage.names) referenced.Add(name);
    for (const TextureStage& stage : pass->stages) {
        referenced.Add(stage.texture);
        referenced.Add(stage.matrix);
        referenced.Add(stage.constantColor);
    }
    return pass;
}

CountedRef<Pass> Pass::CreateGrabPassFromParsed(const ParserGrabPass& parsed) {
    auto pass = MakeCounted<Pass>(Pass::kGrab);
    pass->name = parsed.name;
    pass->tags = parsed.tags;
    if (!parsed.textureName.empty()) pass->grabTextureName.Init(parsed.textureName);
    return pass;
}

std::unique_ptr<SubShader> SubShader::CreateFromParsed(const ParserSubShader& parsed, ShaderLookup& lookup,
                                                       ShaderErrors& errors) {
    auto subShader = std::make_unique<SubShader>();
    SubShader::Passes& passes = subShader->passes;
    for (const auto& pass : parsed.passes) {
        switch (pass->type) {
        case ParserBasePass::kNormal:
            passes.push_back(Pass::CreateFromParsed(static_cast<ParserPass&>(*pass), errors));
            break;
        case ParserBasePass::kGrab:
            passes.push_back(Pass::CreateGrabPassFromParsed(static_cast<ParserGrabPass&>(*pass)));
            break;
        case ParserBasePass::kUse:
            if (!AddUsedPasses(static_cast<ParserUsePass&>(*pass).passName, passes, lookup, errors)) return nullptr;
            break;
        }
    }
    subShader->passCount = int(passes.size());
    subShader->tags = parsed.tags;
    subShader->lod = parsed.lod;
    return subShader;
}

std::unique_ptr<RuntimeShader> RuntimeShader::CreateFromParsed(const ParserShader& parsed, ShaderLookup& lookup,
                                                               ShaderErrors& errors) {
    if (!lookup.isBaked) lookup.dependencies.clear();
    auto shader = std::make_unique<RuntimeShader>();
    if (!parsed.fallbackName.empty() && parsed.fallbackName == parsed.name)
        errors.AddError(FormatString("can't fallback to the same shader name '%s'", parsed.name.c_str()), 0, true);
    else
        shader->fallbackName = parsed.fallbackName;
    shader->customEditorName = parsed.customEditorName;
    shader->dependencies = parsed.dependencies;
    shader->defaultProperties = ConvertProperties(parsed.properties);
    for (const ParserSubShader& subShader : parsed.subShaders)
        if (auto converted = SubShader::CreateFromParsed(subShader, lookup, errors))
            shader->subShaders.push_back(std::move(converted));
    shader->AddFallbackSubShaders(lookup);
    shader->ResolveDependenciesAndValidate(lookup);
    return shader;
}

std::unique_ptr<RuntimeShader> CreateShaderFromText(std::string_view text, ShaderLookup& lookup, ShaderErrors& errors) {
    assert(IsMainThread());
    errors.Clear();
    const std::unique_ptr<ParserShader> parsed = ParseShaderText(text, GetGfxDevice().GetRenderer(), errors);
    if (!parsed || errors.HasErrors()) return nullptr;
    std::unique_ptr<RuntimeShader> shader = RuntimeShader::CreateFromParsed(*parsed, lookup, errors);
    if (!shader->subShaders.empty()) return shader;
    if (!parsed->fallbackOff) errors.AddError("No subshaders can run on this graphics card", kNoLine, true);
    return nullptr;
}
} // namespace ShadeWork
