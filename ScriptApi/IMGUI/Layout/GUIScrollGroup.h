#pragma once
#include "ScriptApi/IMGUI/Layout/GUILayoutGroup.h"

namespace UlmarEngine {

/// The group of a scroll view. Its contents may be larger than the room that it gets, so it asks its parent for little,
/// and leaves room for the bars.
class GUIScrollGroup final : public GUILayoutGroup {
public:
    void CalcWidth() override;
    void SetHorizontal(float x, float width) override;
    void CalcHeight() override;
    void SetVertical(float y, float height) override;

    /// Size that the contents request.
    float calcMinWidth = 0, calcMaxWidth = 0, calcMinHeight = 0, calcMaxHeight = 0;
    float clientWidth = 0, clientHeight = 0; ///< size that the contents were given
    bool allowHorizontalScroll = true, allowVerticalScroll = true;
    bool needsHorizontalScrollbar = false, needsVerticalScrollbar = false;
    Ref<GUIStyle> horizontalScrollbar, verticalScrollbar;

private:
    float GetVerticalBarWidth() const;
    float GetHorizontalBarHeight() const;
};

} // namespace UlmarEngine
