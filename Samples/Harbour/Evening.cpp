/*
 * Registers the Evening script with the engine, and has its Start write one closing line to the
 * log.
 */
#include "Samples/Harbour/Evening.h"
#include "ScriptApi/Services/Debug.h"

using namespace UlmarEngine;

void Evening::Describe(Description<Evening>& type) {
    type.Class<ScriptBehaviour>("Evening");
    type.Method("Start", &Evening::Start);
}

void Evening::Start() { Debug::Log("All boats are home. Good night."); }
