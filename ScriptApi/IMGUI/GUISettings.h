/*
 * Carries five editing preferences between stored data and memory: Describe ties the name of each
 * to a private field, whose initial value serves an object made in code.
 */
#pragma once
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine {

/// What a skin stores about editing text. The on-screen keyboard does the editing, so nothing reads it.
class GUISettings : public ScriptObject {
public:
    static void Describe(Description<GUISettings>& type) {
        type.Class<ScriptObject>("UlmarEngine.GUISettings", Serializable());
        // The strings are the names in stored data, so renaming one would lose the values saved
        // under it.
        type.Field("m_DoubleClickSelectsWord", &GUISettings::m_DoubleClickSelectsWord, SerializeField());
        type.Field("m_TripleClickSelectsLine", &GUISettings::m_TripleClickSelectsLine, SerializeField());
        type.Field("m_CursorColor", &GUISettings::m_CursorColor, SerializeField());
        type.Field("m_CursorFlashSpeed", &GUISettings::m_CursorFlashSpeed, SerializeField());
        type.Field("m_SelectionColor", &GUISettings::m_SelectionColor, SerializeField());
    }

private:
    bool m_DoubleClickSelectsWord = true;
    bool m_TripleClickSelectsLine = true;
    Color m_CursorColor{1, 1, 1, 1};
    float m_CursorFlashSpeed = -1;
    // An opaque light blue, given as red, green, blue and alpha.
    Color m_SelectionColor{0.5f, 0.5f, 1, 1};
};

} // namespace UlmarEngine
