/*
 * Turns the messages a script gets into words in one shared record, so that a test can compare
 * their order as text. Each handler notes its call and, for some, then runs a hook that a test has
 * set.
 */
#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"
#include <string>

/// A script that records the messages that it gets.
class Witness : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Witness>& type);
    static std::string Take(); ///< the calls since the last time, each with the label before it
    static void Note(const std::string& call);

    // Stands directly before the call: label "1" gives "1Hear(x)".
    Script::String label = "";
    // Shared by all instances and kept from test to test, so whoever sets a hook has to clear it.
    static inline void (*duringUpdate)() = nullptr, (*duringQuit)() = nullptr, (*duringHear)() = nullptr;

private:
    void Call(const char* method) { Note(label.Utf8() + method); }
    void Awake() { Call("Awake"); }
    void OnDestroy() { Call("OnDestroy"); }
    void FixedUpdate() { Call("FixedUpdate"); }
    void Update() {
        Call("Update");
        if (duringUpdate) duringUpdate();
    }
    void LateUpdate() { Call("LateUpdate"); }
    void OnApplicationPause(bool paused) { Call(paused ? "Pause" : "Resume"); }
    void OnApplicationFocus(bool focused) { Call(focused ? "Focus" : "NoFocus"); }
    void OnApplicationQuit() {
        Call("Quit");
        if (duringQuit) duringQuit();
    }
    void OnLevelWasLoaded(int32_t index) { Note(label.Utf8() + "LevelWasLoaded" + std::to_string(index)); }
    void Hear(Script::String text) {
        // Noted before the hook runs, so whatever the hook causes comes later in the record.
        Note(label.Utf8() + "Hear(" + text.Utf8() + ")");
        if (duringHear) duringHear();
    }
};
