#pragma once
#include "ScriptApi/Events/UlmarEventBase.h"
#include "Toolkit/Events/EventDelegate.h"

// Listeners that a level stores, where AddListener's would be lost with the packing tool:
//
//     AddStoredCall(slider->onValueChanged(), dial, "set_fillAmount"); // gets the event's own argument
//     AddStoredCall(button->onClick(), door, "SetActive", false);
//     AddStoredCall(toolkitButton->onClick, shop, "Buy");

/// A call of a described method or property of the target. An argument is a bool, an int, a float, a text or an object;
/// without one the method takes what the event tells, or nothing. A method that the target lacks is reported.
void AddStoredCall(const Script::Ref<UlmarEngine::Events::UlmarEventBase>& event,
                   const Script::Ref<UlmarEngine::Object>& target, const char* methodName,
                   const Script::Value& argument = {});

/// The same for an event of the widget toolkit.
void AddStoredCall(UlmarEngine::Brix::EventDelegateList& event, const Script::Ref<UlmarEngine::ScriptBehaviour>& target,
                   const char* methodName);
