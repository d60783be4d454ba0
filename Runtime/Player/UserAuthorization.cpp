#include "Runtime/Player/UserAuthorization.h"
#include "Runtime/Objects/Loading/AsyncOperation.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include <utility>

UserAuthorizationState& GetUserAuthorizationState() {
    static UserAuthorizationState s_State;
    return s_State;
}

void ReplyToUserAuthorizationRequest(UserAuthorizationState& state, bool reply, bool /*remember: left to the device*/) {
    int requested = std::exchange(state.requested, 0);
    if (reply) state.granted |= requested;
    if (AsyncOperation* operation = std::exchange(state.pendingOperation, nullptr)) {
        operation->InvokeCompletionCallbacks();
        operation->Release();
    }
}

ScriptBehaviour* GetUserAuthorizationDialog(const UserAuthorizationState& state) {
    if (!state.requested) return nullptr;
    GameObject* dialog = PPtr<GameObject>(state.dialog);
    return dialog ? dialog->FindComponent<ScriptBehaviour>() : nullptr;
}
