/*
 * Registers the stored fields of a content and makes the shared contents on first use. Temp then
 * changes the same object in place, so a reference kept from an earlier call shows the new text or
 * image too.
 */
#include "ScriptApi/IMGUI/GUIContent.h"

namespace UlmarEngine {

static const Ref<GUIContent>& MakeOnce(Ref<GUIContent>& content) {
    if (!content) content = New<GUIContent>();
    return content;
}

void GUIContent::Describe(Description<GUIContent>& type) {
    type.Class<ScriptObject>("UlmarEngine.GUIContent", Serializable());
    type.Field("m_Text", &GUIContent::m_Text, SerializeField());
    type.Field("m_Image", &GUIContent::m_Image, SerializeField());
    type.Field("m_Tooltip", &GUIContent::m_Tooltip, SerializeField());
    type.ResetStatics([] { s_None = s_Text = s_Image = nullptr; });
}

const Ref<GUIContent>& GUIContent::none() { return MakeOnce(s_None); }

const Ref<GUIContent>& GUIContent::Temp(const String& text) {
    MakeOnce(s_Text)->m_Text = text;
    return s_Text;
}
const Ref<GUIContent>& GUIContent::Temp(const Ref<Texture>& image) {
    MakeOnce(s_Image)->m_Image = image;
    return s_Image;
}
// The objects themselves stay for reuse, and s_None has nothing to release.
void GUIContent::ClearStaticCache() {
    if (s_Text) s_Text->m_Text = nullptr;
    if (s_Image) s_Image->m_Image = nullptr;
}

} // namespace UlmarEngine
