#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Runtime/Shaders/ShaderLookup.h"

namespace ShadeWork {
static constinit StaticShaderTag s_IgnoreProjectorTag("IGNOREPROJECTOR");

RuntimeShader::RuntimeShader() = default;
RuntimeShader::~RuntimeShader() = default;

int RuntimeShader::GetSubShaderQueue(int index) const {
    const int own = subShaders[index]->subShaderQueue;
    return own == -1 ? queue : own;
}

int RuntimeShader::GetTag(int nameID, bool activeOnly) const {
    if (activeOnly) return FindTag(GetActiveSubShader().tags, nameID);
    for (const auto& subShader : subShaders)
        if (const int value = FindTag(subShader->tags, nameID); value != kNoTag) return value;
    return kNoTag;
}

Pass* RuntimeShader::FindPassWithLightMode(LightMode mode) const {
    for (const auto& subShader : subShaders)
        if (const int index = subShader->FindPassWithLightMode(mode); index != -1) return &subShader->GetPass(index);
    return nullptr;
}

const std::string* RuntimeShader::FindDependency(std::string_view name) const {
    for (const auto& [dependencyName, shaderName] : dependencies)
        if (dependencyName == name) return &shaderName;
    return nullptr;
}

CountedRef<PropertySheet> RuntimeShader::CreatePropertySheet() const {
    return MakeCounted<PropertySheet>(*defaultProperties);
}

void RuntimeShader::CreateStateObjects(uint32_t stateKey, const PropertySheet& sheet) {
    for (const auto& subShader : subShaders)
        for (const CountedRef<Pass>& pass : subShader->passes)
            if (pass->type == Pass::kNormal) pass->state.CreateStateObjects(stateKey, sheet);
}

void RuntimeShader::AddFallbackSubShaders(ShaderLookup& lookup) {
    if (fallbackName.empty()) return;
    const RuntimeShader* fallback = lookup.FindRuntimeShader(fallbackName);
    if (!fallback) {
        PrintToConsole("Shader '%s': fallback shader '%s' not found\n", CurrentShaderName.c_str(),
                       fallbackName.c_str());
        return;
    }
    for (const auto& subShader : fallback->subShaders) subShaders.push_back(subShader->Clone());
}

void RuntimeShader::ResolveDependenciesAndValidate(ShaderLookup& lookup) {
    for (const auto& [dependencyName, shaderName] : dependencies)
        if (!lookup.FindDependencyShader(shaderName))
            PrintToConsole("Shader '%s': dependency '%s' shader '%s' not found\n", CurrentShaderName.c_str(),
                           dependencyName.c_str(), shaderName.c_str());

    for (size_t index = subShaders.size(); index-- > 0;)
        if (!subShaders[index]->RemoveUnsupportedPasses(*defaultProperties)) subShaders[index] = nullptr;
    std::erase(subShaders, nullptr);

    for (const auto& subShader : subShaders) {
        subShader->ComputeChannelMask(*defaultProperties);
        for (const CountedRef<Pass>& pass : subShader->passes)
            pass->state.CollectUsedProperties(*defaultProperties, usedProperties);
    }
}

void RuntimeShader::ChoosePathSubShaders() {
    const int limit = maximumLOD == -1 ? GetGlobalMaximumLOD() : maximumLOD;
    auto findFirst = [&](uint32_t paths) {
        for (int index = 0; index < int(subShaders.size()); ++index)
            if (subShaders[index]->lod <= limit && (subShaders[index]->renderPaths & paths) == paths) return index;
        return -1;
    };
    activeSubShader = std::max(findFirst(0), 0);

    // A richer path is left out where a simpler one has a sub-shader that the author put first. Lightmaps are no
    // choice, though: an object that has one needs that path.
    for (int path = 0; path < kShaderPathCount; ++path) {
        const int index = findFirst(1u << path);
        const bool isOutranked = std::any_of(pathSubShader, pathSubShader + path,
                                             [index](int simpler) { return simpler != -1 && simpler < index; });
        pathSubShader[path] = isOutranked && path != kShaderPathVertexLitLightmapped ? -1 : index;
    }
}

void RuntimeShader::ChooseSubShaders() {
    for (const auto& subShader : subShaders) subShader->PostLoad();
    ChoosePathSubShaders();
    queue = kGeometryRenderQueue;
    ReadQueueTag(GetActiveSubShader().tags, queue);
    ignoreProjector = IsTagTrue(GetActiveSubShader().tags, s_IgnoreProjectorTag);
}

void RuntimeShader::ReleaseDeviceResources() {
    for (const auto& subShader : subShaders) subShader->ReleaseDeviceResources();
}
} // namespace ShadeWork
