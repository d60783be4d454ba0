/*
 * Lets layout code state which values of a RectTransform it controls, as a set of bit flags,
 * though here the tracker discards what it is told. Layouts can thus make the same calls
 * everywhere, at no cost in a running game.
 */
#pragma once
#include "ScriptApi/Object/RectTransform.h"

namespace UlmarEngine {

// Each single value has a bit of its own, starting at bit 1, so values can be combined freely. Bit
// 0 has no name but is set in All.
enum class DrivenTransformProperties : uint32_t {
    None = 0,
    All = ~0u,
    AnchoredPositionX = 1 << 1,
    AnchoredPositionY = 1 << 2,
    AnchoredPositionZ = 1 << 3,
    Rotation = 1 << 4,
    ScaleX = 1 << 5,
    ScaleY = 1 << 6,
    ScaleZ = 1 << 7,
    AnchorMinX = 1 << 8,
    AnchorMinY = 1 << 9,
    AnchorMaxX = 1 << 10,
    AnchorMaxY = 1 << 11,
    SizeDeltaX = 1 << 12,
    SizeDeltaY = 1 << 13,
    PivotX = 1 << 14,
    PivotY = 1 << 15,
    // Combinations are the union of their parts: 2 | 4 gives 6 here, and adding AnchoredPositionZ,
    // 8, gives 14 below.
    AnchoredPosition = AnchoredPositionX | AnchoredPositionY,
    AnchoredPosition3D = AnchoredPosition | AnchoredPositionZ,
    Scale = ScaleX | ScaleY | ScaleZ,
    AnchorMin = AnchorMinX | AnchorMinY,
    AnchorMax = AnchorMaxX | AnchorMaxY,
    Anchors = AnchorMin | AnchorMax,
    SizeDelta = SizeDeltaX | SizeDeltaY,
    Pivot = PivotX | PivotY
};
// A scoped enum has no | of its own, so callers need this to combine flags: ScaleX | ScaleY is 32
// | 64 = 96.
constexpr DrivenTransformProperties operator|(DrivenTransformProperties a, DrivenTransformProperties b) {
    return DrivenTransformProperties(uint32_t(a) | uint32_t(b));
}

/// Layouts declare here which values they control. Only an editor needs to know, so a running game ignores it.
struct DrivenRectTransformTracker {
    // The parameters have no names because they are ignored; nothing is stored, so Clear() has
    // nothing to undo.
    void Add(const Ref<Object>&, const Ref<RectTransform>&, DrivenTransformProperties) {}
    void Clear() {}
};

} // namespace UlmarEngine
