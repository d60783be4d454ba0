#pragma once
#include "Runtime/Objects/ClassRegistry.h"

class AsyncOperation;
class ScriptBehaviour;

/// What the user lets scripts use: bit 0 the camera, bit 1 the microphone.
struct UserAuthorizationState {
    int granted = 3; // nothing asks for them here: the device does
    int requested = 0;
    AsyncOperation* pendingOperation = nullptr; // waits for the answer; holds a reference
    InstanceID dialog = 0;                      // the game object that asks the user
};

UserAuthorizationState& GetUserAuthorizationState();
void ReplyToUserAuthorizationRequest(UserAuthorizationState& state, bool reply, bool remember);

/// The one script that gets GUI events while a request is open; null while there is none.
ScriptBehaviour* GetUserAuthorizationDialog(const UserAuthorizationState& state);
