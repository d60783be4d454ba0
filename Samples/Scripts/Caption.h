#pragma once
#include "ScriptApi/Graphics/Font.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Lays out one centred line of text as the mesh of its game object, whose renderer has the font's material.
class Caption : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Caption>& type);

    UlmarEngine::Ref<UlmarEngine::Font> font;
    UlmarEngine::String key; ///< names the text in the language table
    float lineHeight = 1;    ///< in metres

private:
    void Start();
    void OnDestroy();
    void ListenToFont(bool listen);
    void LayOut();

    UlmarEngine::String m_Text;
};
