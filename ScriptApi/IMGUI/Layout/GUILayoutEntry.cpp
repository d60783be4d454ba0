/*
 * Builds the leaves of the layout tree and settles how a style and the options of a call combine
 * into a size range and a stretch factor for each direction. A constructor takes the measured
 * sizes, then the style, then the options, and later steps override earlier ones. Memory comes
 * from one shared pool without locking, so trees have to be built and dropped on one thread.
 */
#include "ScriptApi/IMGUI/Layout/GUILayoutEntry.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

std::pmr::memory_resource& GUILayoutEntry::GetPool() {
    static auto* s_Pool = new std::pmr::unsynchronized_pool_resource; // never destroyed: statics may hold trees
    return *s_Pool;
}

// A null style becomes none() here. The constructor with options dereferences its style, so that
// one must not get null.
GUILayoutEntry::GUILayoutEntry(float minWidth, float maxWidth, float minHeight, float maxHeight,
                               const Ref<GUIStyle>& style)
    : GUILayoutEntry(minWidth, maxWidth, minHeight, maxHeight, style ? style : GUIStyle::none(), {}) {}

GUILayoutEntry::GUILayoutEntry(float minWidth, float maxWidth, float minHeight, float maxHeight,
                               const Ref<GUIStyle>& style, GUILayoutOptions options)
    : minWidth(minWidth),
      maxWidth(maxWidth),
      minHeight(minHeight),
      maxHeight(maxHeight) {
    // Qualified because the derived part does not exist yet: the overrides in GUILayoutGroup run
    // only when a style or options are set later.
    GUILayoutEntry::ApplyStyleSettings(style);
    GUILayoutEntry::ApplyOptions(options);
}

void GUILayoutEntry::ApplyStyleSettings(const Ref<GUIStyle>& style) {
    stretchWidth = style->fixedWidth() == 0 && style->stretchWidth();
    stretchHeight = style->fixedHeight() == 0 && style->stretchHeight();
    m_Style = style;
}

void GUILayoutEntry::ApplyOptions(GUILayoutOptions options) {
    if (options.empty()) return;
    auto setMin = [](float value, float& min, float& max) {
        min = value;
        max = Mathf::Max(max, value);
    };
    auto setMax = [](float value, float& min, float& max, int32_t& stretch) {
        max = value;
        min = Mathf::Min(min, value);
        stretch = 0;
    };
    // Options apply in order. On a control 100 to 120 wide, Width(80) gives 80 to 120 by setMin,
    // then 80 to 80 without stretching by setMax. An ExpandWidth(true) after it turns stretching
    // on again.
    for (const auto [type, value] : options) {
        using Type = GUILayoutOption::Type;
        if (type == Type::fixedWidth || type == Type::minWidth) setMin(value, minWidth, maxWidth);
        if (type == Type::fixedWidth || type == Type::maxWidth) setMax(value, minWidth, maxWidth, stretchWidth);
        if (type == Type::fixedHeight || type == Type::minHeight) setMin(value, minHeight, maxHeight);
        if (type == Type::fixedHeight || type == Type::maxHeight) setMax(value, minHeight, maxHeight, stretchHeight);
        if (type == Type::stretchWidth) stretchWidth = Mathf::FloorToInt(value);
        if (type == Type::stretchHeight) stretchHeight = Mathf::FloorToInt(value);
    }
    // A maximum of 0 stays, since Calc of a group takes it to mean that none was set.
    if (maxWidth != 0) maxWidth = Mathf::Max(maxWidth, minWidth);
    if (maxHeight != 0) maxHeight = Mathf::Max(maxHeight, minHeight);
}

void GUILayoutEntry::SetHorizontal(float x, float width) {
    rect.x = x;
    rect.width = width;
}

void GUILayoutEntry::SetVertical(float y, float height) {
    rect.y = y;
    rect.height = height;
}

String GUILayoutEntry::ToString(int32_t indent) const {
    return String(u' ', indent) + Format("'{0}' x {1}-{2}, y {3}-{4}; width {5}-{6}{7}, height {8}-{9}{10}",
                                         m_Style->name(), rect.x, rect.xMax(), rect.y, rect.yMax(), minWidth, maxWidth,
                                         String(stretchWidth ? "+" : ""), minHeight, maxHeight,
                                         String(stretchHeight ? "+" : ""));
}

} // namespace UlmarEngine
