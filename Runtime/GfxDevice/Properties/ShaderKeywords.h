#pragma once
#include "Runtime/GfxDevice/Properties/StaticShaderName.h"

/// A name that selects among the variants of a program, as an index from 0 to 63. Main thread only.
struct ShaderKeyword {
    /// The engine's own are registered first, so their indices never change.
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
        kNone = 64, // of names that no longer fit into the table: it is in no set
    };
    int index = kNone;

    constexpr ShaderKeyword() = default;
    constexpr ShaderKeyword(Index builtin) : index(builtin) {}
    constexpr uint64_t GetBit() const { return index == kNone ? 0 : uint64_t(1) << index; }
    bool operator==(const ShaderKeyword&) const = default;

    static ShaderKeyword Create(std::string_view name); // registers a new name; case matters
    static void Cleanup();

private:
    static void RegisterBuiltins();
};

using StaticShaderKeyword = StaticShaderName<ShaderKeyword, ShaderKeyword::Create>;

/// The keywords that are on: bit i stands for keyword i.
struct ShaderKeywordSet {
    uint64_t mask = 0;

    constexpr void Enable(ShaderKeyword keyword) { mask |= keyword.GetBit(); }
    constexpr void Disable(ShaderKeyword keyword) { mask &= ~keyword.GetBit(); }
    constexpr void Set(ShaderKeyword keyword, bool on) { on ? Enable(keyword) : Disable(keyword); }
    constexpr bool IsEnabled(ShaderKeyword keyword) const { return mask & keyword.GetBit(); }

    constexpr ShaderKeywordSet operator|(ShaderKeywordSet other) const { return {mask | other.mask}; }
    bool operator==(const ShaderKeywordSet&) const = default;
};

/// What the render loops and scripts turn on for all shaders. A material adds its own while it sets up a pass.
inline constinit ShaderKeywordSet gShaderKeywords;
