#pragma once
#include "Runtime/Objects/ClassRegistry.h"

class AsyncOperation;
class ScriptBehaviour;

/// The devices that the user lets scripts use: bit 0 is the camera, bit 1 the microphone.
struct UserAuthorizationState {
    int granted = 3; // both are granted, as the device itself asks the user
    int requested = 0;
    AsyncOperation* pendingOperation = nullptr; // completes with the answer; owns a reference
    InstanceID dialog = 0;                      // the game object that asks the user
};

UserAuthorizationState& GetUserAuthorizationState();
void ReplyToUserAuthorizationRequest(UserAuthorizationState& state, bool reply, bool remember);

/// The one script that gets GUI events while a request is open; null while there is none.
ScriptBehaviour* GetUserAuthorizationDialog(const UserAuthorizationState& state);
