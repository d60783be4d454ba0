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
        MeasureAsRecorded([&] { m_Style->CalcMinMaxWidth(content, min, max); });
        if (minWidth == 0) minWidth = min;
        if (maxWidth == 0) maxWidth = max;
    }

    void CalcHeight() override {
        if (forcedMinHeight != 0 && forcedMaxHeight != 0) return;
        float height;
        MeasureAsRecorded([&] { height = m_Style->CalcHeight(content, rect.width); });
        minHeight = forcedMinHeight != 0 ? forcedMinHeight : height;
        maxHeight = forcedMaxHeight != 0 ? forcedMaxHeight : height;
    }

private:
    /// By now the script may have changed the style or the skin for later controls.
    void MeasureAsRecorded(auto measure) {
        const GUIStyle::TextLook current = m_Style->textLook();
        m_Style->SetTextLook(look);
        measure();
        m_Style->SetTextLook(current);
    }

    const GUIContent content; ///< a copy: the caller's is often a temporary one
    const GUIStyle::TextLook look = m_Style->textLook();
    const float forcedMinHeight, forcedMaxHeight;
};

} // namespace UlmarEngine
