#include "Toolkit/Buttons/RegisterButtons.h"
#include "Toolkit/Buttons/ButtonTweens.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonActivate.h"
#include "Toolkit/Buttons/UIButtonColor.h"
#include "Toolkit/Buttons/UIButtonFeedback.h"
#include "Toolkit/Buttons/UIButtonKeys.h"
#include "Toolkit/Buttons/UIButtonMessage.h"
#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Buttons/UIButtonRotation.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Buttons/UIImageButton.h"
#include "Toolkit/Buttons/UIKeyBinding.h"
#include "Toolkit/Buttons/UIKeyNavigation.h"

void UlmarEngine::Brix::RegisterToolkitButtons() {
    RegisterTypes<TweenGrowth, TweenShift, TweenTurn, UIButton, UIButtonActivate, UIButtonColor, UIButtonFeedback,
                  UIButtonKeys, UIButtonMessage, UIButtonOffset, UIButtonRotation, UIButtonScale, UIImageButton,
                  UIKeyBinding, UIKeyNavigation>();
}
