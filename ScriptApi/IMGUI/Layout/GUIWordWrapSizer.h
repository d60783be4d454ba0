#pragma once
#include "ScriptApi/IMGUI/Layout/GUILayoutEntry.h"

namespace UlmarEngine {

/// The entry of wrapped text, whose height is measured for the width that it was given. Sizes from options are kept.
class GUIWordWrapSizer final : public GUILayoutEntry {
public:
    GUIWordWrapSizer(const Ref<GUIStyle>& style, const GUIContent& content, GUILayoutOptions options)
        : GUILayoutEntry(0, 0, 0, 0, style, options),
          content(content),
          forcedMinHeight(minHeight),
          forcedMaxHeight(maxHeight) {}

    void CalcWidth() override {
        if (minWidth != 0 && maxWidth != 0) return;
        float min, max;
        m_Style->CalcMinMaxWidth(content, min, max);
        if (minWidth == 0) minWidth = min;
        if (maxWidth == 0) maxWidth = max;
    }

    void CalcHeight() override {
        if (forcedMinHeight != 0 && forcedMaxHeight != 0) return;
        const float height = m_Style->CalcHeight(content, rect.width);
        minHeight = forcedMinHeight != 0 ? forcedMinHeight : height;
        maxHeight = forcedMaxHeight != 0 ? forcedMaxHeight : height;
    }

private:
    const GUIContent content; ///< a copy: the caller's is often a temporary one
    const float forcedMinHeight, forcedMaxHeight;
};

} // namespace UlmarEngine
