#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/Core/ThreadID.h"
#include <cassert>
#include <map>
#include <string>

static std::map<std::string, int, std::less<>> s_Keywords;

void ShaderKeyword::RegisterBuiltins() {
    // clang-format off
    static constexpr const char* kNames[] = {
        "SPOT", "DIRECTIONAL", "DIRECTIONAL_COOKIE", "POINT", "POINT_COOKIE",
        "SHADOWS_OFF", "SHADOWS_DEPTH", "SHADOWS_SCREEN", "SHADOWS_CUBE", "SHADOWS_SOFT", "SHADOWS_SPLIT_SPHERES",
        "SHADOWS_NATIVE", "LIGHTMAP_OFF", "LIGHTMAP_ON", "DIRLIGHTMAP_OFF", "DIRLIGHTMAP_ON",
        "VERTEXLIGHT_ON", "SOFTPARTICLES_ON", "HDR_LIGHT_PREPASS_ON",
    };
    // clang-format on
    static_assert(std::size(kNames) == kBuiltinCount);
    for (int index = 0; index < kBuiltinCount; ++index) s_Keywords.emplace(kNames[index], index);
}

ShaderKeyword ShaderKeyword::Create(std::string_view name) {
    assert(IsMainThread());
    if (s_Keywords.empty()) RegisterBuiltins();
    if (auto found = s_Keywords.find(name); found != s_Keywords.end()) return Index(found->second);
    const int index = int(s_Keywords.size());
    if (index < kNone) s_Keywords.emplace(name, index);
    return Index(index);
}

void ShaderKeyword::Cleanup() {
    s_Keywords.clear();
    gShaderKeywords = {};
    ++gShaderNameGeneration;
}
