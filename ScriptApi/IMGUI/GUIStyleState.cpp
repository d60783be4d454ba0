/*
 * Wraps the engine's data for one state, which this object either owns or borrows from a style.
 * m_SourceStyle tells which: null means that the destructor frees m_Ptr, and otherwise the style
 * does.
 */
#include "ScriptApi/IMGUI/GUIStyleState.h"

namespace UlmarEngine {
namespace {
Native<void*(const void* original)> initGUIStyleState{"UlmarEngine.GUIStyleState::Init"};
Native<void(void* state)> cleanupGUIStyleState{"UlmarEngine.GUIStyleState::Cleanup"};
Native<Ref<Texture2D>(const void* state)> getBackground{"UlmarEngine.GUIStyleState::GetBackgroundInternal"};
Native<void(void* state, const Ref<Texture2D>&)> setBackground{"UlmarEngine.GUIStyleState::SetBackgroundInternal"};
Native<void(void* state, const Color&)> setTextColor{"UlmarEngine.GUIStyleState::INTERNAL_set_textColor"};
} // namespace

void GUIStyleState::Describe(Description<GUIStyleState>& type) {
    type.Class<ScriptObject>("UlmarEngine.GUIStyleState");
}

GUIStyleState::GUIStyleState() : m_Ptr(initGUIStyleState(nullptr)) {}
GUIStyleState::GUIStyleState(GUIStyle& sourceStyle, void* source) : m_Ptr(source), m_SourceStyle(&sourceStyle) {
    RefreshAssetReference();
}
GUIStyleState::~GUIStyleState() {
    if (!m_SourceStyle) cleanupGUIStyleState(m_Ptr);
}
// The style calls this while its engine object still exists, because the new state is made from
// the old pointer. From then on this object owns m_Ptr and frees it.
void GUIStyleState::LeaveSourceStyle() {
    m_Ptr = initGUIStyleState(m_Ptr);
    m_SourceStyle = nullptr;
}

void GUIStyleState::SetBackground(const Ref<Texture2D>& background) {
    setBackground(m_Ptr, background);
    // Mirrors the engine's value, so that the texture counts as used.
    m_BackgroundInternal = background;
}
void GUIStyleState::SetTextColor(const Color& color) { setTextColor(m_Ptr, color); }
void GUIStyleState::RefreshAssetReference() { m_BackgroundInternal = getBackground(m_Ptr); }

} // namespace UlmarEngine
