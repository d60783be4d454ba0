#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Keeps the widget beside it in the current language: a label's text, an input field's default text, a sprite's name.
class UILocalize : public ScriptBehaviour {
public:
    static void Describe(Description<UILocalize>& type);
    void SetValue(const String& value); ///< ignores an empty text

    String key; ///< if empty, becomes the label's first text

private:
    void Start();
    void OnEnable();
    void OnLocalize();

    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
