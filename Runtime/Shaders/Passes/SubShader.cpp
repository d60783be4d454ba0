#include "Runtime/Shaders/Passes/SubShader.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Shaders/Passes/UnsupportedWarning.h"

namespace ShadeWork {
static constinit StaticShaderTag s_QueueTag("QUEUE"), s_ShadowSupportTag("SHADOWSUPPORT");
static constinit StaticShaderTag s_ForceNoShadowCastingTag("ForceNoShadowCasting"), s_TrueValue("true");

void ReadQueueTag(const Tags& tags, int& queue) {
    const int value = FindTag(tags, s_QueueTag);
    if (value != kNoTag && !ParseRenderQueue(TagMap::GetTagName(value), queue))
        ReportError("Undefined Queue: '%s'", TagMap::GetTagName(value));
}

bool IsTagTrue(const Tags& tags, int nameID) { return FindTag(tags, nameID) == s_TrueValue.Get(); }

int SubShader::FindPassWithLightMode(LightMode mode) const {
    for (int index = 0; index < passCount; ++index)
        if (passes[index]->HasLightModeTag(mode)) return index;
    return -1;
}

void SubShader::FindPassesByName(std::string_view name, Passes& found) const {
    for (const CountedRef<Pass>& pass : passes)
        if (pass->name == name) found.push_back(pass);
}

std::unique_ptr<SubShader> SubShader::Clone() const {
    auto copy = std::make_unique<SubShader>();
    copy->passes = passes;
    copy->passCount = int(passes.size());
    copy->tags = tags;
    copy->channelMask = channelMask;
    copy->lod = lod;
    copy->castsShadows = castsShadows;
    copy->shadowCasterPass = shadowCasterPass;
    copy->shadowCollectorPass = shadowCollectorPass;
    return copy;
}

void SubShader::InsertPassAtFront(CountedRef<Pass> pass) {
    passes.insert(passes.begin(), std::move(pass));
    ++passCount;
}

static bool IsShadowPass(const CountedRef<Pass>& pass) {
    return pass->HasLightModeTag(kLightModeShadowCaster) || pass->HasLightModeTag(kLightModeShadowCollector);
}

bool SubShader::RemoveUnsupportedPasses(const PropertySheet& defaults) {
    bool hasLostPasses = false;
    for (int index = 0; index < passCount;) {
        const auto pass = passes.begin() + index;
        if ((*pass)->IsSupported(defaults)) {
            ++index;
            continue;
        }
        --passCount;
        if (IsShadowPass(*pass)) { // the sub-shader still draws, only without shadows
            std::rotate(pass, pass + 1, passes.end());
            continue;
        }
        if (!gGraphicsCaps.supportsFixedFunction) {
            WarnUnsupported("Unsupported: '%s' - Pass '%s' removed.\n", (*pass)->name.c_str());
            hasLostPasses = true;
        } else if (!(*pass)->HasLightModeTag(kLightModeVertexLMRGBM)) {
            return false;
        }
        passes.erase(pass);
    }
    if (!hasLostPasses) return true;

    if (passes.empty()) {
        WarnUnsupported("Unsupported: '%s' - All passes removed\n");
        return false;
    }
    onlyShadowPassesLeft = std::ranges::all_of(passes, IsShadowPass);
    if (!onlyShadowPassesLeft) WarnUnsupported("Unsupported: '%s' - Has unsupported passes\n");
    return onlyShadowPassesLeft;
}

void SubShader::ComputeChannelMask(const PropertySheet& defaults) {
    channelMask = 0;
    for (const CountedRef<Pass>& pass : passes) channelMask |= pass->GetChannelMask(defaults);
}

void SubShader::ComputeRenderPaths() {
    auto serve = [this](ShaderRenderPath path) { renderPaths |= 1u << path; };
    renderPaths = 0;
    forwardAddShadows = false;
    bool hasAlwaysPass = false;
    for (const CountedRef<Pass>& pass : passes) {
        switch (pass->ComputeLightMode()) {
        case kLightModeAlways: hasAlwaysPass = true; break;
        case kLightModeVertex: serve(kShaderPathVertexLit); break;
        case kLightModeVertexLM:
        case kLightModeVertexLMRGBM: serve(kShaderPathVertexLitLightmapped); break;
        case kLightModeForwardBase: serve(kShaderPathForward); break;
        case kLightModeForwardAdd:
            hasForwardAdd = true;
            if (pass->state.UsesShadowKeywords() || pass->tags.contains(s_ShadowSupportTag)) forwardAddShadows = true;
            break;
        case kLightModePrePassBase:
        case kLightModePrePassFinal: serve(kShaderPathPrePass); break;
        default: break;
        }
    }
    isLit = renderPaths || hasForwardAdd;
    if (renderPaths == 0 && hasAlwaysPass) {
        serve(kShaderPathVertexLit);
        serve(kShaderPathForward);
    }
}

void SubShader::PostLoad() {
    ComputeRenderPaths();
    shadowCasterPass = FindPassWithLightMode(kLightModeShadowCaster);
    shadowCollectorPass = FindPassWithLightMode(kLightModeShadowCollector);
    if (IsTagTrue(tags, s_ForceNoShadowCastingTag)) castsShadows = false;
    subShaderQueue = -1;
    ReadQueueTag(tags, subShaderQueue);
    for (const CountedRef<Pass>& pass : passes) referencedProperties.Add(pass->referencedProperties);
}

void SubShader::ReleaseDeviceResources() {
    for (const CountedRef<Pass>& pass : passes)
        if (!pass->IsShared()) pass->ReleaseDeviceResources();
}
} // namespace ShadeWork
