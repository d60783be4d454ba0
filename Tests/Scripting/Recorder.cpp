/*
 * Registers the recorder's fields and handlers by name and writes its log. The fields are
 * registered so that Instantiate can copy them, the handlers so that the engine can call them.
 */
#include "Tests/Scripting/Recorder.h"

void Recorder::Describe(Script::Description<Recorder>& type) {
    type.Class<ScriptBehaviour>("Recorder");
    type.Field("label", &Recorder::label);
    type.Field("number", &Recorder::number);
    type.Field("other", &Recorder::other);
    type.Method("Awake", &Recorder::Awake);
    type.Method("OnEnable", &Recorder::OnEnable);
    type.Method("Start", &Recorder::Start);
    type.Method("FixedUpdate", &Recorder::FixedUpdate);
    type.Method("Update", &Recorder::Update);
    type.Method("LateUpdate", &Recorder::LateUpdate);
    type.Method("OnDisable", &Recorder::OnDisable);
    type.Method("OnDestroy", &Recorder::OnDestroy);
}

void Recorder::Say(const std::string& message) {
    // The space goes between entries but not before the first one.
    log += (log.empty() ? "" : " ") + label.Utf8() + message;
    if (then) then(message);
}
