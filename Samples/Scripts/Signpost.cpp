/*
 * Waits for a press anywhere on the screen and loads the next level.
 */
#include "Samples/Scripts/Signpost.h"
#include "Samples/Scripts/Title/WayBack.h"
#include "ScriptApi/Input/Input.h"
#include "ScriptApi/Services/Application.h"

using namespace UlmarEngine;

void Signpost::Describe(Description<Signpost>& type) {
    type.Class<ScriptBehaviour>("Signpost");
    type.Field("nextLevel", &Signpost::nextLevel);
    type.Method("Update", &Signpost::Update);
}

void Signpost::Update() {
    // The menu button lies on the same screen, so a press on it must not lead onward as well.
    if (Input::GetMouseButtonDown(0) && !WayBack::IsUnderPointer()) Application::LoadLevel(nextLevel);
}
