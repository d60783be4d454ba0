/*
 * Holds the font, size, alignment and overflow settings of a text as plain values, and describes
 * them for serialization under their stored names. The member initializers double as the defaults
 * that defaultFontData returns.
 */
#pragma once
#include "ScriptApi/Graphics/TextGenerationSettings.h"

namespace UlmarEngine::UI {

/// Stored settings of a Text.
struct FontData {
    static constexpr int32_t kLargestStoredSize = 300;

    Ref<Font> font;
    int32_t fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    bool bestFit = false; ///< uses the largest size within the next two at which the text fits
    int32_t minSize = 10, maxSize = 40;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool richText = true;
    HorizontalWrapMode horizontalOverflow = HorizontalWrapMode::Wrap;
    VerticalWrapMode verticalOverflow = VerticalWrapMode::Truncate;
    float lineSpacing = 1;

    static FontData defaultFontData() { return {}; }
    // Brings loaded sizes into the range from 0 to kLargestStoredSize: 500 becomes 300, and -5
    // becomes 0. Code that assigns the fields directly isn't limited by this.
    void OnAfterDeserialize() {
        // The loop goes over pointers, so that the clamped values are written to the members and
        // not to copies.
        for (int32_t* size : {&fontSize, &minSize, &maxSize}) *size = Mathf::Clamp(*size, 0, kLargestStoredSize);
    }

    // The quoted names are the keys of stored data. Renaming a member is harmless, but changing
    // its string loses the values saved under the old one.
    static void Describe(Description<FontData>& type) {
        type.Struct("UlmarEngine.UI.FontData", Serializable());
        type.Field("m_Font", &FontData::font);
        type.Field("m_FontSize", &FontData::fontSize);
        type.Field("m_FontStyle", &FontData::fontStyle);
        type.Field("m_BestFit", &FontData::bestFit);
        type.Field("m_MinSize", &FontData::minSize);
        type.Field("m_MaxSize", &FontData::maxSize);
        type.Field("m_Alignment", &FontData::alignment);
        type.Field("m_RichText", &FontData::richText);
        type.Field("m_HorizontalOverflow", &FontData::horizontalOverflow);
        type.Field("m_VerticalOverflow", &FontData::verticalOverflow);
        type.Field("m_LineSpacing", &FontData::lineSpacing);
    }
};

} // namespace UlmarEngine::UI
