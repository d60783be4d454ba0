#pragma once
#include "Runtime/Objects/PPtr.h"
#include <string>

class AnimationState;
class Component;

/// A call of a script method at a time of a clip. The method takes nothing, one of the four parameters, or the event.
struct AnimationEvent {
    static constexpr const char* kTypeName = "AnimationEvent";
    float time = 0; // in seconds
    std::string functionName{};
    std::string data{}; // the string parameter
    PPtr<Object> objectReferenceParameter{};
    float floatParameter = 0;
    int32_t intParameter = 0;        // also for parameters of an enumeration type
    int32_t messageOptions = 0;      // stored, but not used: a missing receiver is never reported
    AnimationState* state = nullptr; // the Animation's state that fires the event, during the call

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(time, "time");
        transfer.Transfer(functionName, "functionName");
        transfer.Transfer(data, "data");
        transfer.Transfer(objectReferenceParameter, "objectReferenceParameter");
        transfer.Transfer(floatParameter, "floatParameter");
        transfer.Transfer(intParameter, "intParameter");
        transfer.Transfer(messageOptions, "messageOptions");
    }
};

/// Calls the method on every script of the target's game object that has it. Meanwhile scripts can't destroy objects
/// immediately. Returns false when the game object is inactive.
bool FireAnimationEvent(AnimationEvent& event, AnimationState* state, Component& target);
