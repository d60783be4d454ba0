#pragma once
#include <cstdint>

/// Where a block of text lies in its rectangle, row by row.
enum class TextAnchor : int32_t {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight,
    Any // for measuring: matches cached texts of every anchor
};

enum class LineAlignment : int32_t { Left, Center, Right, FromAnchor };

// An anchor from a file may be out of range, and then counts as UpperLeft.
constexpr int GetAnchorIndex(TextAnchor anchor) {
    return uint32_t(anchor) < uint32_t(TextAnchor::Any) ? int(anchor) : 0;
}
constexpr LineAlignment GetAnchorColumn(TextAnchor anchor) { return LineAlignment(GetAnchorIndex(anchor) % 3); }

/// 0, 0.5 or 1: the part of the spare room that lies left of the block, and above it.
constexpr float GetAnchorFactorX(TextAnchor anchor) { return float(GetAnchorIndex(anchor) % 3) / 2; }
constexpr float GetAnchorFactorY(TextAnchor anchor) { return float(GetAnchorIndex(anchor) / 3) / 2; }
