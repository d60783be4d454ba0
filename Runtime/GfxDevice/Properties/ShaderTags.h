#pragma once
#include "Runtime/GfxDevice/Properties/StaticShaderName.h"
#include <map>

namespace ShadeWork {
/// Interns the names and values of shader tags as numbers, from 0 on. Case doesn't matter. Main thread only.
namespace TagMap {
int GetTagID(std::string_view text);
const char* GetTagName(int id); // in the spelling of its first use; "<unknown tag>" for an unknown number
void Cleanup();
} // namespace TagMap

/// The tags of a sub-shader or a pass: maps the ID of a tag's name to the ID of its value.
using Tags = std::map<int, int>;
constexpr int kNoTag = -1;
int FindTag(const Tags& tags, int nameID); // returns the ID of the value, or kNoTag
} // namespace ShadeWork

using StaticShaderTag = StaticShaderName<int, ShadeWork::TagMap::GetTagID>;

/// Objects are drawn in ascending order of their queues. Any number is a valid queue: these have names in shaders.
enum RenderQueue : int {
    kBackgroundRenderQueue = 1000,
    kGeometryRenderQueue = 2000,
    kAlphaTestRenderQueue = 2450,
    kTransparentRenderQueue = 3000,
    kOverlayRenderQueue = 4000,
};

/// Reads a queue's name with an optional offset, such as "Transparent-100". Returns false, and leaves `queue`
/// unchanged, for other texts.
bool ParseRenderQueue(std::string_view text, int& queue);
