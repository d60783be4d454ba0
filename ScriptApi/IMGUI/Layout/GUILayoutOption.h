#pragma once
#include <initializer_list>
#include <span>

namespace UlmarEngine {

/// One constraint on a control or a group; GUILayout makes them.
struct GUILayoutOption {
    enum class Type {
        fixedWidth,
        fixedHeight,
        minWidth,
        maxWidth,
        minHeight,
        maxHeight,
        stretchWidth,
        stretchHeight,
        alignStart, ///< alignStart to equalSize have no effect
        alignMiddle,
        alignEnd,
        alignJustify,
        equalSize,
        spacing
    };
    Type type;
    float value; ///< pixels, or a stretch factor; stretch factors and the spacing are truncated to integers
};

/// The options of one call, borrowed: GUILayout::Button("OK", {GUILayout::Width(80)}).
struct GUILayoutOptions : std::span<const GUILayoutOption> {
    GUILayoutOptions() = default;
    GUILayoutOptions(std::initializer_list<GUILayoutOption> options) : span(options.begin(), options.size()) {}
    explicit GUILayoutOptions(std::span<const GUILayoutOption> options) : span(options) {}
};

} // namespace UlmarEngine
