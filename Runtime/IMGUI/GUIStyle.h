#pragma once
#include "Runtime/IMGUI/RectOffset.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/PPtr.h"
#include <string>

struct GUIStyleState {
    static constexpr const char* kTypeName = "GUIStyleState";
    PPtr<Object> m_Background;
    ColorRGBAf m_TextColor{0, 0, 0, 1};

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_Background, "m_Background", kNoMetaFlags, "PPtr<Texture2D>");
        t.Transfer(m_TextColor, "m_TextColor");
    }
};

/// How a control of the immediate-mode GUI looks.
struct GUIStyle {
    static constexpr const char* kTypeName = "GUIStyle";
    std::string m_Name;
    GUIStyleState m_Normal, m_Hover, m_Active, m_Focused, m_OnNormal, m_OnHover, m_OnActive, m_OnFocused;
    RectOffset m_Border, m_Margin, m_Padding, m_Overflow;
    PPtr<Object> m_Font;
    int32_t m_FontSize = 0, m_FontStyle = 0, m_Alignment = 0; // 0: the font's size, normal, upper left
    bool m_WordWrap = false, m_RichText = true;
    int32_t m_TextClipping = 0, m_ImagePosition = 0; // 0: text may overflow, the image is left of it
    Vector2f m_ContentOffset;
    float m_FixedWidth = 0, m_FixedHeight = 0; // 0: as large as it needs
    bool m_StretchWidth = true, m_StretchHeight = false;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_Name, "m_Name");
        t.Align();
        t.Transfer(m_Normal, "m_Normal");
        t.Transfer(m_Hover, "m_Hover");
        t.Transfer(m_Active, "m_Active");
        t.Transfer(m_Focused, "m_Focused");
        t.Transfer(m_OnNormal, "m_OnNormal");
        t.Transfer(m_OnHover, "m_OnHover");
        t.Transfer(m_OnActive, "m_OnActive");
        t.Transfer(m_OnFocused, "m_OnFocused");
        t.Transfer(m_Border, "m_Border");
        t.Transfer(m_Margin, "m_Margin");
        t.Transfer(m_Padding, "m_Padding");
        t.Transfer(m_Overflow, "m_Overflow");
        t.Transfer(m_Font, "m_Font", kNoMetaFlags, "PPtr<Font>");
        t.Transfer(m_FontSize, "m_FontSize");
        t.Transfer(m_FontStyle, "m_FontStyle");
        t.Transfer(m_Alignment, "m_Alignment");
        t.Transfer(m_WordWrap, "m_WordWrap");
        t.Transfer(m_RichText, "m_RichText");
        t.Align();
        t.Transfer(m_TextClipping, "m_TextClipping");
        t.Transfer(m_ImagePosition, "m_ImagePosition");
        t.Transfer(m_ContentOffset, "m_ContentOffset");
        t.Transfer(m_FixedWidth, "m_FixedWidth");
        t.Transfer(m_FixedHeight, "m_FixedHeight");
        t.Transfer(m_StretchWidth, "m_StretchWidth");
        t.Transfer(m_StretchHeight, "m_StretchHeight");
        t.Align();
    }
};
