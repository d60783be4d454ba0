#pragma once
#include "ScriptApi/IMGUI/GUISettings.h"
#include "ScriptApi/IMGUI/GUIStyle.h"
#include "ScriptApi/Object/ScriptableObject.h"

/// The styles that every skin has, in their stored order: getter and name, setter, field. A scroll bar finds its parts
/// by its own name and a suffix.
#define ULMAR_BUILTIN_GUI_STYLES(X)                                                                                    \
    X(box, SetBox, m_box)                                                                                              \
    X(button, SetButton, m_button)                                                                                     \
    X(toggle, SetToggle, m_toggle)                                                                                     \
    X(label, SetLabel, m_label)                                                                                        \
    X(textField, SetTextField, m_textField)                                                                            \
    X(textArea, SetTextArea, m_textArea)                                                                               \
    X(window, SetWindow, m_window)                                                                                     \
    X(horizontalSlider, SetHorizontalSlider, m_horizontalSlider)                                                       \
    X(horizontalSliderThumb, SetHorizontalSliderThumb, m_horizontalSliderThumb)                                        \
    X(verticalSlider, SetVerticalSlider, m_verticalSlider)                                                             \
    X(verticalSliderThumb, SetVerticalSliderThumb, m_verticalSliderThumb)                                              \
    X(horizontalScrollbar, SetHorizontalScrollbar, m_horizontalScrollbar)                                              \
    X(horizontalScrollbarThumb, SetHorizontalScrollbarThumb, m_horizontalScrollbarThumb)                               \
    X(horizontalScrollbarLeftButton, SetHorizontalScrollbarLeftButton, m_horizontalScrollbarLeftButton)                \
    X(horizontalScrollbarRightButton, SetHorizontalScrollbarRightButton, m_horizontalScrollbarRightButton)             \
    X(verticalScrollbar, SetVerticalScrollbar, m_verticalScrollbar)                                                    \
    X(verticalScrollbarThumb, SetVerticalScrollbarThumb, m_verticalScrollbarThumb)                                     \
    X(verticalScrollbarUpButton, SetVerticalScrollbarUpButton, m_verticalScrollbarUpButton)                            \
    X(verticalScrollbarDownButton, SetVerticalScrollbarDownButton, m_verticalScrollbarDownButton)                      \
    X(scrollView, SetScrollView, m_ScrollView)

namespace UlmarEngine {

/// The look of the immediate-mode GUI: a font, a style for each kind of control, and more styles by name. It is an
/// asset, or made with CreateInstance. GUI::SetSkin makes it current. A built-in style that is set to null becomes an
/// empty one.
class GUISkin : public ScriptableObject {
public:
    static void Describe(Description<GUISkin>& type);

    static const Ref<GUISkin>& current() { return s_Current; }
    static const Ref<GUIStyle>& error(); ///< red text, used in place of a missing style

    const Ref<Font>& font() const { return m_Font; }
    void SetFont(const Ref<Font>& font);
#define ULMAR_STYLE_PROPERTY(getter, setter, field)                                                                    \
    const Ref<GUIStyle>& getter() const { return field; }                                                              \
    auto setter(const Ref<GUIStyle>& style)->void {                                                                    \
        field = style;                                                                                                 \
        Apply();                                                                                                       \
    }
    ULMAR_BUILTIN_GUI_STYLES(ULMAR_STYLE_PROPERTY)
#undef ULMAR_STYLE_PROPERTY
    const Array<Ref<GUIStyle>>& customStyles() const { return m_CustomStyles; }
    void SetCustomStyles(const Array<Ref<GUIStyle>>& styles);
    const Ref<GUISettings>& settings() const { return m_Settings; }

    /// Names are case-insensitive. A custom style hides earlier custom styles and built-in ones of its name.
    Ref<GUIStyle> FindStyle(const String& styleName); ///< null if there is none
    Ref<GUIStyle> GetStyle(const String& styleName);  ///< logs a warning and returns error() if there is none
    Array<Ref<GUIStyle>> GetEnumerator();             ///< all styles that FindStyle can return

    using SkinChangedDelegate = Delegate<void()>;
    static inline SkinChangedDelegate m_SkinChanged; ///< called whenever a skin becomes current

private:
    friend class GUI;
    struct NamedStyle {
        String name;
        Ref<GUIStyle> style;
    };
    void OnEnable();
    void MakeCurrent();
    void Apply() { BuildStyleCache(); }
    void BuildStyleCache();
    NamedStyle* FindEntry(const String& name);

    Ref<Font> m_Font;
#define ULMAR_STYLE_FIELD(getter, setter, field) Ref<GUIStyle> field;
    ULMAR_BUILTIN_GUI_STYLES(ULMAR_STYLE_FIELD)
#undef ULMAR_STYLE_FIELD
    Array<Ref<GUIStyle>> m_CustomStyles = Array<Ref<GUIStyle>>(1);
    Ref<GUISettings> m_Settings = New<GUISettings>();
    List<NamedStyle> styles; ///< lookup table, empty until it is built
    static inline Ref<GUISkin> s_Current;
    static inline Ref<GUIStyle> ms_Error;
};

} // namespace UlmarEngine
