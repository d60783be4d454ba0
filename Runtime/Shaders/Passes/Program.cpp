#include "Runtime/Shaders/Passes/Program.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include <algorithm>
#include <bit>
#include <climits>

namespace ShadeWork {
Program::~Program() {
    for (const Variant& variant : m_Variants) GetGfxDevice().DestroySubProgram(variant.compiled);
}

void Program::AddVariant(std::unique_ptr<CompiledPassProgram> compiled, ShaderKeywordSet keywords) {
    if (compiled->IsSupported() || GetGfxDevice().GetRenderer() == kGfxRendererNone)
        m_Variants.push_back({compiled.release(), keywords});
    else
        m_HasRejectedVariants = true;
}

uint32_t Program::GetChannelMask() const {
    uint32_t mask = 0;
    for (const Variant& variant : m_Variants) mask |= variant.compiled->channels.GetSourceMask();
    return mask;
}

bool Program::UsesShadowKeywords() const {
    return std::ranges::any_of(m_Variants, [](const Variant& variant) {
        return variant.keywords.IsEnabled(ShaderKeyword::kShadowsDepth) ||
               variant.keywords.IsEnabled(ShaderKeyword::kShadowsScreen) ||
               variant.keywords.IsEnabled(ShaderKeyword::kShadowsCube);
    });
}

CompiledPassProgram* Program::SelectVariant(ShaderKeywordSet wanted) {
    if (m_Variants.size() <= 1) return m_Variants.empty() ? nullptr : m_Variants[0].compiled;
    if (CompiledPassProgram* cached = m_SelectionCache.Find(wanted)) return cached;
    CompiledPassProgram* best = FindBestVariant(wanted);
    m_SelectionCache.Insert(wanted, best);
    return best;
}

CompiledPassProgram* Program::FindBestVariant(ShaderKeywordSet wanted) const {
    constexpr int kUnwantedKeywordPenalty = 16; // a wanted one scores 1
    CompiledPassProgram* best = nullptr;
    int bestScore = INT_MIN;
    for (const auto& [compiled, keywords] : m_Variants) {
        const int score = std::popcount(keywords.mask & wanted.mask) -
                          kUnwantedKeywordPenalty * std::popcount(keywords.mask & ~wanted.mask);
        if (score <= bestScore) continue;
        best = compiled;
        bestScore = score;
    }
    return best;
}
} // namespace ShadeWork
