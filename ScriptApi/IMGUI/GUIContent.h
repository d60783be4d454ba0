#pragma once
#include "ScriptApi/Graphics/Texture.h"

namespace UlmarEngine {

/// What a control shows: a text, an image and a tooltip.
class GUIContent : public ScriptObject {
public:
    static void Describe(Description<GUIContent>& type);
    GUIContent() = default;
    explicit GUIContent(const String& text) : m_Text(text) {}

    static const Ref<GUIContent>& none(); ///< empty content, which controls recognise by identity

    const String& text() const { return m_Text; }
    void SetText(const String& text) { m_Text = text; }
    const Ref<Texture>& image() const { return m_Image; }
    const String& tooltip() const { return m_Tooltip; }

    /// Shared contents for the short forms of controls: each is valid until the next call of its kind.
    static const Ref<GUIContent>& Temp(const String& text);
    static const Ref<GUIContent>& Temp(const Ref<Texture>& image);
    static void ClearStaticCache(); ///< releases the texts and images of the shared contents

private:
    String m_Text = "";
    Ref<Texture> m_Image;
    String m_Tooltip = "";
    static inline Ref<GUIContent> s_None, s_Text, s_Image;
};

} // namespace UlmarEngine
