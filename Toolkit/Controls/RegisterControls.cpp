#include "Toolkit/Controls/RegisterControls.h"
#include "Toolkit/Controls/UIColorPicker.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Controls/UISavedOption.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Controls/UISlider.h"
#include "Toolkit/Controls/UISoundVolume.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Controls/UIToggledComponents.h"
#include "Toolkit/Controls/UIToggledObjects.h"
#include "Toolkit/Controls/UITooltip.h"
#include "Toolkit/Controls/UIWidgetContainer.h"

void UlmarEngine::Brix::RegisterToolkitControls() {
    RegisterTypes<UIColorPicker, UIPopupList, UIProgressBar, UISavedOption, UIScrollBar, UISlider, UISoundVolume,
                  UIToggle, UIToggledComponents, UIToggledObjects, UITooltip, UIWidgetContainer>();
}
