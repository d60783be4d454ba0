#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Turns a wheel's model about its own y, as far as its parent has moved forwards.
class Roller : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Roller>& type);

    float radius = 0.5f;

private:
    void Start();
    void LateUpdate();

    UlmarEngine::Vector3 lastPosition;
};
