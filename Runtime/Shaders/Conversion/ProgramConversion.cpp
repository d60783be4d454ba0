#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/ShadeWork/ParserProgram.h"
#include "Runtime/Shaders/Conversion/ChannelBindingConversion.h"
#include "Runtime/Shaders/Conversion/DeclaredParameters.h"
#include "Runtime/Shaders/Passes/Program.h"
#include <map>

namespace ShadeWork {
namespace {
using CompiledVariant = std::unique_ptr<CompiledPassProgram>;

/// The variants of one set of keywords.
struct VariantGroup {
    ShaderKeywordSet keywords;
    std::vector<CompiledVariant> supported = {}, unsupported = {};
};

bool IsWorthCompiling(const ParserSubProgram& parsed) {
    const bool needsNativeShadows = ShaderKeywordSet{parsed.keywordMask}.IsEnabled(ShaderKeyword::kShadowsNative);
    if (needsNativeShadows && !gGraphicsCaps.hasNativeShadowMap && GetGfxDevice().GetRenderer() != kGfxRendererNone)
        return false;
    return IsGpuProgramSourceSupported(parsed.text);
}

CompiledVariant CompileVariant(const ParserSubProgram& parsed, ShaderErrors& errors, PropertyUsage& usage) {
    auto variant = std::make_unique<CompiledPassProgram>(parsed.text, errors, &usage);
    VertexChannelBindings& channels = variant->channels;
    if (channels.GetTargetMask() == 0) channels = ConvertChannelBindings(parsed.channelBindings);
    if (channels.GetTargetMask() == 0) channels.Bind(kShaderChannelVertex, kVertexInputPosition);

    if (AreDeclaredParametersInRange(parsed, *variant))
        AddDeclaredParameters(parsed, variant->GetParameters(kFogDisabled), usage);
    else if (variant->gpuProgram)
        variant->gpuProgram->SetNotSupported();
    return variant;
}
} // namespace

CountedRef<Program> Program::CreateFromParsed(const ParserProgram& parsed, int gpuProgramID, ShaderErrors& errors,
                                              PropertyUsage& usage) {
    std::vector<VariantGroup> groups; // in the order of the text, which breaks ties when a variant is selected
    std::map<uint64_t, size_t> groupOfKeywords;
    for (const ParserSubProgram& subProgram : parsed.subPrograms) {
        const auto [entry, isNew] = groupOfKeywords.try_emplace(subProgram.keywordMask, groups.size());
        if (isNew) groups.push_back({{subProgram.keywordMask}});
        if (!IsWorthCompiling(subProgram)) continue;
        CompiledVariant variant = CompileVariant(subProgram, errors, usage);
        VariantGroup& group = groups[entry->second];
        (variant->IsSupported() ? group.supported : group.unsupported).push_back(std::move(variant));
    }

    auto program = MakeCounted<Program>();
    program->gpuProgramID = gpuProgramID;
    for (VariantGroup& group : groups)
        for (CompiledVariant& variant : group.supported.empty() ? group.unsupported : group.supported)
            program->AddVariant(std::move(variant), group.keywords);
    return program;
}
} // namespace ShadeWork
