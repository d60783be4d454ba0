// The natives of GUIStyle, GUIStyleState and RectOffset.
#include "Runtime/Bindings/IMGUI/BindIMGUI.h"
#include "Runtime/Bindings/IMGUI/BorrowedContent.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/SameOnBothSides.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/IMGUI/GUIStyle.h"

namespace Api = UlmarEngine;
using Script::Ref, Script::String;

ASSERT_SAME_VALUE(ImagePosition::ImageAbove, Api::ImagePosition::ImageAbove);
ASSERT_SAME_VALUE(ImagePosition::ImageOnly, Api::ImagePosition::ImageOnly);
ASSERT_SAME_VALUE(ImagePosition::TextOnly, Api::ImagePosition::TextOnly);

namespace {
// Each script object owns an engine record and holds it as a void*.
template <class Record> void* NewCopy(const void* original) {
    return original ? new Record(*static_cast<const Record*>(original)) : new Record;
}
template <class Record> void Delete(void* record) { delete static_cast<Record*>(record); }

template <class Record, class Field> Record RecordOf(Field Record::*);
template <class T, auto field> T Get(const void* record) {
    return T(static_cast<const decltype(RecordOf(field))*>(record)->*field);
}
template <class T, auto field> void Set(void* record, T value) {
    auto& stored = static_cast<decltype(RecordOf(field))*>(record)->*field;
    if constexpr (std::is_enum_v<T>)
        stored = int32_t(value);
    else if constexpr (std::is_reference_v<T>)
        stored = ToEngine(value);
    else
        stored = value;
}

template <class S, class Engine, auto field> Ref<S> GetAsset(const void* record) {
    return Wrap<S>(DynamicCast<Engine>(Get<Object*, field>(record)));
}

// ---- Offsets and states

const RectOffset& Offset(const void* offset) { return *static_cast<const RectOffset*>(offset); }
int32_t GetHorizontal(const void* offset) { return FloatToInt<int32_t>(Offset(offset).GetHorizontal()); }
int32_t GetVertical(const void* offset) { return FloatToInt<int32_t>(Offset(offset).GetVertical()); }
Api::Rect Remove(const void* offset, const Api::Rect& rect) { return ToScript(Offset(offset).Remove(ToEngine(rect))); }

void SetBackground(void* state, const Ref<Api::Texture2D>& texture) {
    static_cast<GUIStyleState*>(state)->m_Background = Unwrap<Object>(texture);
}

// ---- Styles

GUIStyle& Style(void* style) { return *static_cast<GUIStyle*>(style); }
const GUIStyle& Style(const void* style) { return *static_cast<const GUIStyle*>(style); }

void* NewStyle() { return new GUIStyle; }
void SetName(void* style, const String& name) { Style(style).m_Name = name.Utf8(); }
void SetDefaultFont(const Ref<Api::Font>& font) { GUIStyle::SetDefaultFont(Unwrap<Font>(font)); }
Api::GUIStyle::TextLook GetTextLook(const void* style) {
    const Font* skinFont = GUIStyle::GetDefaultFont();
    const GUIStyle& own = Style(style);
    return {skinFont ? skinFont->GetInstanceID() : 0, own.m_FontSize, Api::FontStyle(own.m_FontStyle), own.m_WordWrap};
}
void SetTextLook(void* style, const Api::GUIStyle::TextLook& look) {
    GUIStyle::SetDefaultFont(PPtr<Font>(look.skinFont));
    GUIStyle& own = Style(style);
    own.m_FontSize = look.fontSize;
    own.m_FontStyle = int32_t(look.fontStyle);
    own.m_WordWrap = look.wordWrap;
}
float GetLineHeight(const void* style) { return Style(style).GetLineHeight(); }

void* GetStyleStatePtr(void* style, int32_t index) {
    static constexpr GUIStyleState GUIStyle::*kStates[] = {
        &GUIStyle::m_Normal,   &GUIStyle::m_Hover,   &GUIStyle::m_Active,   &GUIStyle::m_Focused,
        &GUIStyle::m_OnNormal, &GUIStyle::m_OnHover, &GUIStyle::m_OnActive, &GUIStyle::m_OnFocused};
    return &(Style(style).*kStates[index]);
}
void* GetRectOffsetPtr(void* style, int32_t index) {
    static constexpr RectOffset GUIStyle::*kOffsets[] = {&GUIStyle::m_Border, &GUIStyle::m_Margin, &GUIStyle::m_Padding,
                                                         &GUIStyle::m_Overflow};
    return &(Style(style).*kOffsets[index]);
}
void AssignRectOffset(void* style, int32_t index, const void* offset) {
    *static_cast<RectOffset*>(GetRectOffsetPtr(style, index)) = Offset(offset);
}

void DrawWithFlags(const void* style, const Api::Rect& position, const Api::GUIContent* content, bool isHover,
                   bool isActive, bool on, bool hasKeyboardFocus) {
    Style(style).Draw(GetGUIState(), ToEngine(position), BorrowedContent(content),
                      {isHover, isActive, on, hasKeyboardFocus});
}
void DrawControl(const void* style, const Api::Rect& position, const Api::GUIContent* content, int32_t id, bool on) {
    Style(style).Draw(GetGUIState(), ToEngine(position), BorrowedContent(content), id, on);
}

Api::Vector2 CalcSize(const void* style, const Api::GUIContent* content) {
    return ToScript(Style(style).CalcSize(BorrowedContent(content)));
}
float CalcHeight(const void* style, const Api::GUIContent* content, float width) {
    return Style(style).CalcHeight(BorrowedContent(content), width);
}
void CalcMinMaxWidth(const void* style, const Api::GUIContent* content, float& min, float& max) {
    Style(style).CalcMinMaxWidth(BorrowedContent(content), min, max);
}
Api::Vector2 GetCursorPixelPosition(const void* style, const Api::Rect& position, const Api::GUIContent* content,
                                    int32_t index) {
    return ToScript(Style(style).GetCursorPixelPosition(ToEngine(position), BorrowedContent(content), index));
}

void BindOffsets(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.RectOffset::Init", NewCopy<RectOffset>);
    binder.Bind("UlmarEngine.RectOffset::Cleanup", Delete<RectOffset>);
    binder.Bind("UlmarEngine.RectOffset::get_left", Get<int32_t, &RectOffset::left>);
    binder.Bind("UlmarEngine.RectOffset::set_left", Set<int32_t, &RectOffset::left>);
    binder.Bind("UlmarEngine.RectOffset::get_right", Get<int32_t, &RectOffset::right>);
    binder.Bind("UlmarEngine.RectOffset::set_right", Set<int32_t, &RectOffset::right>);
    binder.Bind("UlmarEngine.RectOffset::get_top", Get<int32_t, &RectOffset::top>);
    binder.Bind("UlmarEngine.RectOffset::set_top", Set<int32_t, &RectOffset::top>);
    binder.Bind("UlmarEngine.RectOffset::get_bottom", Get<int32_t, &RectOffset::bottom>);
    binder.Bind("UlmarEngine.RectOffset::set_bottom", Set<int32_t, &RectOffset::bottom>);
    binder.Bind("UlmarEngine.RectOffset::get_horizontal", GetHorizontal);
    binder.Bind("UlmarEngine.RectOffset::get_vertical", GetVertical);
    binder.Bind("UlmarEngine.RectOffset::INTERNAL_CALL_Remove", Remove);
}

void BindStates(Script::NativeBinder& binder) {
    using State = GUIStyleState;
    binder.Bind("UlmarEngine.GUIStyleState::Init", NewCopy<State>);
    binder.Bind("UlmarEngine.GUIStyleState::Cleanup", Delete<State>);
    binder.Bind("UlmarEngine.GUIStyleState::GetBackgroundInternal",
                GetAsset<Api::Texture2D, Texture2D, &State::m_Background>);
    binder.Bind("UlmarEngine.GUIStyleState::SetBackgroundInternal", SetBackground);
    binder.Bind("UlmarEngine.GUIStyleState::INTERNAL_set_textColor", Set<const Api::Color&, &State::m_TextColor>);
}

void BindStyleFields(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.GUIStyle::GetStyleStatePtr", GetStyleStatePtr);
    binder.Bind("UlmarEngine.GUIStyle::GetRectOffsetPtr", GetRectOffsetPtr);
    binder.Bind("UlmarEngine.GUIStyle::AssignRectOffset", AssignRectOffset);
    binder.Bind("UlmarEngine.GUIStyle::get_name", Get<String, &GUIStyle::m_Name>);
    binder.Bind("UlmarEngine.GUIStyle::set_name", SetName);
    binder.Bind("UlmarEngine.GUIStyle::GetFontInternal", GetAsset<Api::Font, Font, &GUIStyle::m_Font>);
    binder.Bind("UlmarEngine.GUIStyle::get_imagePosition", Get<Api::ImagePosition, &GUIStyle::m_ImagePosition>);
    binder.Bind("UlmarEngine.GUIStyle::set_alignment", Set<Api::TextAnchor, &GUIStyle::m_Alignment>);
    binder.Bind("UlmarEngine.GUIStyle::get_wordWrap", Get<bool, &GUIStyle::m_WordWrap>);
    binder.Bind("UlmarEngine.GUIStyle::set_wordWrap", Set<bool, &GUIStyle::m_WordWrap>);
    binder.Bind("UlmarEngine.GUIStyle::INTERNAL_set_contentOffset",
                Set<const Api::Vector2&, &GUIStyle::m_ContentOffset>);
    binder.Bind("UlmarEngine.GUIStyle::set_fontSize", Set<int32_t, &GUIStyle::m_FontSize>);
    binder.Bind("UlmarEngine.GUIStyle::set_fontStyle", Set<Api::FontStyle, &GUIStyle::m_FontStyle>);
    binder.Bind("UlmarEngine.GUIStyle::GetTextLook", GetTextLook);
    binder.Bind("UlmarEngine.GUIStyle::SetTextLook", SetTextLook);
    binder.Bind("UlmarEngine.GUIStyle::get_fixedWidth", Get<float, &GUIStyle::m_FixedWidth>);
    binder.Bind("UlmarEngine.GUIStyle::get_fixedHeight", Get<float, &GUIStyle::m_FixedHeight>);
    binder.Bind("UlmarEngine.GUIStyle::set_fixedHeight", Set<float, &GUIStyle::m_FixedHeight>);
    binder.Bind("UlmarEngine.GUIStyle::get_stretchWidth", Get<bool, &GUIStyle::m_StretchWidth>);
    binder.Bind("UlmarEngine.GUIStyle::set_stretchWidth", Set<bool, &GUIStyle::m_StretchWidth>);
    binder.Bind("UlmarEngine.GUIStyle::get_stretchHeight", Get<bool, &GUIStyle::m_StretchHeight>);
    binder.Bind("UlmarEngine.GUIStyle::set_stretchHeight", Set<bool, &GUIStyle::m_StretchHeight>);
}
} // namespace

void BindGUIStyleNatives(Script::NativeBinder& binder) {
    BindOffsets(binder);
    BindStates(binder);
    BindStyleFields(binder);
    binder.Bind("UlmarEngine.GUIStyle::Init", NewStyle);
    binder.Bind("UlmarEngine.GUIStyle::Cleanup", Delete<GUIStyle>);
    binder.Bind("UlmarEngine.GUIStyle::SetDefaultFont", SetDefaultFont);
    binder.Bind("UlmarEngine.GUIStyle::Internal_GetLineHeight", GetLineHeight);
    binder.Bind("UlmarEngine.GUIStyle::Internal_Draw", DrawWithFlags);
    binder.Bind("UlmarEngine.GUIStyle::INTERNAL_CALL_Internal_Draw2", DrawControl);
    binder.Bind("UlmarEngine.GUIStyle::Internal_CalcSize", CalcSize);
    binder.Bind("UlmarEngine.GUIStyle::Internal_CalcHeight", CalcHeight);
    binder.Bind("UlmarEngine.GUIStyle::Internal_CalcMinMaxWidth", CalcMinMaxWidth);
    binder.Bind("UlmarEngine.GUIStyle::INTERNAL_CALL_Internal_GetCursorPixelPosition", GetCursorPixelPosition);
}
