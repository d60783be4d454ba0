#pragma once
#include "Runtime/GfxDevice/Properties/StaticShaderName.h"

/// A keyword that selects variants of shader programs, interned as an index from 0 to 63. Main thread only.
struct ShaderKeyword {
    /// The engine's own keywords are registered first, so their indices never change.
    enum Index : int {
        kSpot,
        kDirectional,
        kDirectionalCookie,
        kPoint,
        kPointCookie,
        kShadowsOff,
        kShadowsDepth,
        kShadowsScreen,
        kShadowsCube,
        kShadowsSoft,
        kShadowsSplitSpheres,
        kShadowsNative,
        kLightmapOff,
        kLightmapOn,
        kDirLightmapOff,
        kDirLightmapOn,
        kVertexLightOn,
        kSoftParticlesOn,
        kHDRLightPrePassOn,
        kBuiltinCount,
        kNone = 64, // for names beyond the first 64: such a keyword is never enabled
    };
    int index = kNone;

    constexpr ShaderKeyword() = default;
    constexpr ShaderKeyword(Index builtin) : index(builtin) {}
    constexpr uint64_t GetBit() const { return index == kNone ? 0 : uint64_t(1) << index; }
    bool operator==(const ShaderKeyword&) const = default;

    static ShaderKeyword Create(std::string_view name); // registers unknown names; case-sensitive
    static void Cleanup();

private:
    static void RegisterBuiltins();
};

using StaticShaderKeyword = StaticShaderName<ShaderKeyword, ShaderKeyword::Create>;

/// A set of enabled keywords. Bit i stands for the keyword with index i.
struct ShaderKeywordSet {
    uint64_t mask = 0;

    constexpr void Enable(ShaderKeyword keyword) { mask |= keyword.GetBit(); }
    constexpr void Disable(ShaderKeyword keyword) { mask &= ~keyword.GetBit(); }
    constexpr void Set(ShaderKeyword keyword, bool on) { on ? Enable(keyword) : Disable(keyword); }
    constexpr bool IsEnabled(ShaderKeyword keyword) const { return mask & keyword.GetBit(); }

    constexpr ShaderKeywordSet operator|(ShaderKeywordSet other) const { return {mask | other.mask}; }
    bool operator==(const ShaderKeywordSet&) const = default;
};

/// The keywords that render loops and scripts enable for all shaders. Materials add their own while they set up a pass.
inline constinit ShaderKeywordSet gShaderKeywords;
