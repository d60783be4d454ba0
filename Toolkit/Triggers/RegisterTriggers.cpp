/*
 * Hands eight trigger components to the type registry in a single call, among them UIPlayTrigger,
 * the base class of UIPlayAnimation; a component missing from the list is not registered here.
 */
#include "Toolkit/Triggers/RegisterTriggers.h"
#include "Toolkit/Triggers/ActiveAnimation.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIForwardEvents.h"
#include "Toolkit/Triggers/UIPlayAnimation.h"
#include "Toolkit/Triggers/UIPlaySound.h"
#include "Toolkit/Triggers/UIPlayTrigger.h"
#include "Toolkit/Triggers/UIPlayTween.h"
#include "Toolkit/Triggers/UIShowControlScheme.h"

void UlmarEngine::Brix::RegisterToolkitTriggers() {
    RegisterTypes<ActiveAnimation, UIEventTrigger, UIForwardEvents, UIPlayAnimation, UIPlaySound, UIPlayTrigger,
                  UIPlayTween, UIShowControlScheme>();
}
