#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Turns a kinematic body to and fro about the vertical, and with it whatever hangs on it.
class Sway : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Sway>& type);

    float degrees = 45;           // the largest turn to either side
    float period = 10, delay = 0; // seconds

private:
    void Start();
    void FixedUpdate();

    UlmarEngine::Quaternion rest;
    float elapsed = 0;
};
