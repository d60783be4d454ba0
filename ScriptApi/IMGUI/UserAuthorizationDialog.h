#pragma once
#include "ScriptApi/Graphics/Texture.h"
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine {

/// Asks the user whether the game may use the camera, the microphone or both. The engine makes it while such a request
/// is open, gives every GUI event to it alone, and destroys it after the answer.
class UserAuthorizationDialog : public ScriptBehaviour {
public:
    static void Describe(Description<UserAuthorizationDialog>& type);
    static constexpr int32_t width = 385, height = 155;

    Rect windowRect;

private:
    void Start();
    void OnGUI();
    void DoUserAuthorizationDialog(int32_t windowID);

    Ref<Texture> warningIcon;
};

} // namespace UlmarEngine
