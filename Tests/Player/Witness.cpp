/*
 * Keeps the record behind all Witness components: one string to which calls are appended and which
 * a test takes out whole. The description registers the private methods by name, which is how the
 * messages find them.
 */
#include "Tests/Player/Witness.h"
#include <utility>

static std::string s_Calls;

std::string Witness::Take() { return std::exchange(s_Calls, {}); }
// The space goes only between calls, so "Awake" and then "Update" give "Awake Update".
void Witness::Note(const std::string& call) { s_Calls += (s_Calls.empty() ? "" : " ") + call; }

void Witness::Describe(Script::Description<Witness>& type) {
    type.Class<ScriptBehaviour>("Witness");
    type.Field("label", &Witness::label);
    type.Method("Awake", &Witness::Awake);
    type.Method("OnDestroy", &Witness::OnDestroy);
    type.Method("FixedUpdate", &Witness::FixedUpdate);
    type.Method("Update", &Witness::Update);
    type.Method("LateUpdate", &Witness::LateUpdate);
    type.Method("OnApplicationPause", &Witness::OnApplicationPause);
    type.Method("OnApplicationFocus", &Witness::OnApplicationFocus);
    type.Method("OnApplicationQuit", &Witness::OnApplicationQuit);
    type.Method("OnLevelWasLoaded", &Witness::OnLevelWasLoaded);
    type.Method("Hear", &Witness::Hear);
}
