#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Core/ThreadID.h"
#include <algorithm>
#include <cassert>
#include <climits>
#include <cstdlib>
#include <string>
#include <vector>

namespace ShadeWork {
namespace {
struct LessIgnoringCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return StrICmp(a, b) < 0; }
};
std::map<std::string, int, LessIgnoringCase> s_TagIDs;
std::vector<const char*> s_TagNames; // by ID
} // namespace

int TagMap::GetTagID(std::string_view text) {
    assert(IsMainThread());
    if (auto found = s_TagIDs.find(text); found != s_TagIDs.end()) return found->second;
    const auto& [name, id] = *s_TagIDs.emplace(text, int(s_TagNames.size())).first;
    s_TagNames.push_back(name.c_str());
    return id;
}

const char* TagMap::GetTagName(int id) { return size_t(id) < s_TagNames.size() ? s_TagNames[id] : "<unknown tag>"; }

void TagMap::Cleanup() {
    s_TagNames = std::vector<const char*>();
    s_TagIDs.clear();
    ++gShaderNameGeneration;
}

int FindTag(const Tags& tags, int nameID) {
    auto found = tags.find(nameID);
    return found == tags.end() ? kNoTag : found->second;
}
} // namespace ShadeWork

bool ParseRenderQueue(std::string_view text, int& queue) {
    static constexpr std::pair<std::string_view, RenderQueue> kQueues[] = {
        {"BACKGROUND", kBackgroundRenderQueue}, {"GEOMETRY", kGeometryRenderQueue},
        {"ALPHATEST", kAlphaTestRenderQueue},   {"TRANSPARENT", kTransparentRenderQueue},
        {"OVERLAY", kOverlayRenderQueue},
    };
    for (auto [name, base] : kQueues) {
        if (StrICmp(text.substr(0, name.size()), name) != 0) continue;
        const std::string rest(text.substr(name.size()));
        char* end;
        const long offset = std::strtol(rest.c_str(), &end, 10);
        if (!rest.empty() && end == rest.c_str()) continue;
        queue = base + int(std::clamp<long>(offset, INT_MIN, INT_MAX - base));
        return true;
    }
    return false;
}
