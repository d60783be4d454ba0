#include "Toolkit/Examples/Interface/SetColorPickerColor.h"
#include "Toolkit/Controls/UIColorPicker.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

void SetColorPickerColor::Describe(Description<SetColorPickerColor>& type) {
    type.Class<ScriptBehaviour>("SetColorPickerColor");
    type.Method("SetToCurrent", &SetColorPickerColor::SetToCurrent);
}

void SetColorPickerColor::SetToCurrent() {
    if (!mWidget) mWidget = GetComponent<UIWidget>();
    if (mWidget && UIColorPicker::current) mWidget->SetColor(UIColorPicker::current->value);
}

} // namespace UlmarEngine::Brix
