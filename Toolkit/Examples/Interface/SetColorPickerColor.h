#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIWidget;

/// A handler for a colour picker's onChange, which tints the widget beside it.
class SetColorPickerColor : public ScriptBehaviour {
public:
    static void Describe(Description<SetColorPickerColor>& type);

    void SetToCurrent();

private:
    Ref<UIWidget> mWidget;
};

} // namespace UlmarEngine::Brix
