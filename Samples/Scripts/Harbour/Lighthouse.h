/*
 * Declares a script that turns another transform, given in a field, so the tower itself can stand
 * still.
 */
#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Turns its lamp.
class Lighthouse : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Lighthouse>& type);

    UlmarEngine::Ref<UlmarEngine::Transform> lamp;
    float degreesPerSecond = 60;

private:
    void Update();
};
