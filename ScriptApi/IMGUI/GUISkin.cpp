/*
 * Gathers a skin's styles into one list that is searched by name, without regard to case. The
 * lookups and GetEnumerator fill the list when they find it empty, first with the built-in styles
 * and then with the custom ones, which take the place of built-in ones of the same name.
 * MakeCurrent selects the skin for the GUI and passes its font on as the default.
 */
#include "ScriptApi/IMGUI/GUISkin.h"
#include "ScriptApi/IMGUI/Event.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"
#include <algorithm>

namespace UlmarEngine {

void GUISkin::Describe(Description<GUISkin>& type) {
    type.Class<ScriptableObject>("UlmarEngine.GUISkin");
    type.Field("m_Font", &GUISkin::m_Font, SerializeField());
// The stored data uses the field's name, scripts the getter's.
#define DESCRIBE_STYLE(getter, setter, field)                                                                          \
    type.Field(#field, &GUISkin::field, SerializeField());                                                             \
    type.Property(#getter, &GUISkin::getter, &GUISkin::setter);
    ULMAR_BUILTIN_GUI_STYLES(DESCRIBE_STYLE)
    type.Field("m_CustomStyles", &GUISkin::m_CustomStyles, SerializeField(),
               FormerlySerializedAsAttribute{"customStyles"});
    type.Field("m_Settings", &GUISkin::m_Settings, SerializeField());
    type.Property("font", &GUISkin::font, &GUISkin::SetFont);
    type.Property("customStyles", &GUISkin::customStyles, &GUISkin::SetCustomStyles);
    type.Method("OnEnable", &GUISkin::OnEnable);
    type.ResetStatics([] {
        s_Current = nullptr;
        ms_Error = nullptr;
        m_SkinChanged = nullptr;
    });
}

// The style is made once and shared, so a change to it shows wherever a style is missing.
const Ref<GUIStyle>& GUISkin::error() {
    if (ms_Error) return ms_Error;
    ms_Error = New<GUIStyle>();
    ms_Error->SetStretchHeight(true);
    ms_Error->normal()->SetTextColor({1, 0, 0, 1});
    return ms_Error;
}

void GUISkin::OnEnable() {
    Apply();
    for (const NamedStyle& entry : styles) entry.style->CreateObjectReferences();
}

void GUISkin::MakeCurrent() {
    s_Current = this;
    GUIStyle::SetDefaultFont(m_Font);
    // Listeners run last, when the new skin and its font are already in place.
    if (m_SkinChanged != nullptr) m_SkinChanged();
}

void GUISkin::SetFont(const Ref<Font>& font) {
    m_Font = font;
    // The font of another skin waits until MakeCurrent.
    if (s_Current == Ref<GUISkin>(this)) GUIStyle::SetDefaultFont(font);
    Apply();
}

void GUISkin::SetCustomStyles(const Array<Ref<GUIStyle>>& customStyles) {
    m_CustomStyles = customStyles;
    Apply();
}

void GUISkin::BuildStyleCache() {
    styles.Clear();
    // The style comes by reference, so one that is missing is created in the skin's own field and
    // not just in the list.
    auto addBuiltin = [&](const String& name, Ref<GUIStyle>& style) {
        if (!style) style = New<GUIStyle>();
        style->SetName(name);
        styles.Add({name, style});
    };
#define ADD_STYLE(getter, setter, field) addBuiltin(#getter, field);
    ULMAR_BUILTIN_GUI_STYLES(ADD_STYLE)
    // Scripts list the window's style ahead of the text styles, unlike the stored fields.
    NamedStyle* window = FindEntry("window");
    // Moves the window's entry in front of "textField" and shifts those between back by one:
    // textField, textArea, window would become window, textField, textArea. It needs "window" to
    // come later in the list.
    std::rotate(FindEntry("textField"), window, window + 1);

    for (const Ref<GUIStyle>& style : m_CustomStyles) {
        if (!style) continue;
        // A replaced entry keeps its place in the list, and of two custom styles with the same
        // name the later wins. The built-in field stays as it is.
        if (NamedStyle* entry = FindEntry(style->name()))
            entry->style = style;
        else
            styles.Add({style->name(), style});
    }
}

// The pointer refers into the list, so it must not be kept across an Add or Clear.
GUISkin::NamedStyle* GUISkin::FindEntry(const String& name) {
    for (NamedStyle& entry : styles)
        if (entry.name.EqualsIgnoreCase(name)) return &entry;
    return nullptr;
}

Ref<GUIStyle> GUISkin::FindStyle(const String& styleName) {
    // A Ref to a destroyed engine object tests as null, even though this method can still run.
    if (!Ref<GUISkin>(this)) {
        Debug::LogError(Format("The style '{0}' was asked of a skin that has been destroyed.", styleName));
        return nullptr;
    }
    if (styles.empty()) BuildStyleCache();
    const NamedStyle* entry = FindEntry(styleName);
    return entry ? entry->style : nullptr;
}

// Unlike FindStyle, this falls back to the error style, so callers need no null check.
Ref<GUIStyle> GUISkin::GetStyle(const String& styleName) {
    if (Ref<GUIStyle> style = FindStyle(styleName)) return style;
    const String skinName = Ref<GUISkin>(this) ? name() : "";
    const String during = Event::current() ? Format(" (during {0})", Event::current()->type()) : "";
    Debug::LogWarning(Format("The skin '{0}' has no style '{1}'{2}.", skinName, styleName, during));
    return error();
}

Array<Ref<GUIStyle>> GUISkin::GetEnumerator() {
    if (styles.empty()) BuildStyleCache();
    // The array is new, but its styles are the skin's own.
    Array<Ref<GUIStyle>> all;
    for (const NamedStyle& entry : styles) all.Add(entry.style);
    return all;
}

} // namespace UlmarEngine
