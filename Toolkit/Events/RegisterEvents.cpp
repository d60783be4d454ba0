#include "Toolkit/Events/RegisterEvents.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Events/UIEventListener.h"

void UlmarEngine::Brix::RegisterToolkitEvents() {
    RegisterTypes<EventDelegate, UICamera, UICamera::MouseOrTouch, UIEventListener>();
}
