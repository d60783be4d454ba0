/*
 * Provides a script that writes the engine's messages to one log shared by all instances, each
 * entry led by the instance's label. Tests compare the text from Take, which also empties the log
 * for the next check.
 */
#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include <functional>
#include <string>

/// Logs every message that it receives.
class Recorder : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Recorder>& type);
    static inline std::string log; ///< messages of all recorders since the last Take
    static std::string Take() { return std::exchange(log, {}); }

    Script::String label;
    int32_t number = 0;
    Script::Ref<Recorder> other;
    std::function<void(const std::string& message)> then; ///< called after each message

protected:
    void Say(const std::string& message);

private:
    void Awake() { Say("Awake"); }
    // The odd texts appear if the active state is wrong during a message, which makes a test's
    // comparison fail.
    void OnEnable() { Say(isActiveAndEnabled() ? "OnEnable" : "OnEnable while inactive?"); }
    void Start() { Say("Start"); }
    void FixedUpdate() { Say("FixedUpdate"); }
    void Update() { Say("Update"); }
    void LateUpdate() { Say("LateUpdate"); }
    void OnDisable() { Say(isActiveAndEnabled() ? "OnDisable while active?" : "OnDisable"); }
    void OnDestroy() { Say("OnDestroy"); }
};
