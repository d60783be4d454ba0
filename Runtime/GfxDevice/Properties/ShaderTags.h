#pragma once
#include "Runtime/GfxDevice/Properties/StaticShaderName.h"
#include <map>

namespace ShadeWork {
/// Numbers the names and values of tags, from 0 in the order of first use. Case does not matter. Main thread only.
namespace TagMap {
int GetTagID(std::string_view text);
const char* GetTagName(int id); // as it was first spelled; "<unknown tag>" when no text has that number
void Cleanup();
} // namespace TagMap

/// The Tags block of a sub-shader or a pass: from a name's ID to its value's ID.
using Tags = std::map<int, int>;
constexpr int kNoTag = -1;
int FindTag(const Tags& tags, int nameID); // the value's ID, or kNoTag
} // namespace ShadeWork

using StaticShaderTag = StaticShaderName<int, ShadeWork::TagMap::GetTagID>;

/// Objects are drawn in the order of their queues, which may lie anywhere between these.
enum RenderQueue : int {
    kBackgroundRenderQueue = 1000,
    kGeometryRenderQueue = 2000,
    kAlphaTestRenderQueue = 2450,
    kTransparentRenderQueue = 3000,
    kOverlayRenderQueue = 4000,
};

/// Reads a queue's name with an optional offset, such as "Transparent-100". False leaves the queue alone.
bool ParseRenderQueue(std::string_view text, int& queue);
