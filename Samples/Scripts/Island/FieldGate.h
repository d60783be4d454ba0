#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Swings shut and open again about the vertical. Unturned, it is shut.
class FieldGate : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<FieldGate>& type);

    float period = 24; // seconds; it is open for the first half

private:
    void Update();

    float elapsed = 0, opening = 1;
};
