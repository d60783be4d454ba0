/*
 * Declares a steady spin: Describe registers the speed and the Update that applies it.
 */
#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Turns about the upright axis.
class Turntable : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Turntable>& type);

    float degreesPerSecond = 30;

private:
    void Update();
};
