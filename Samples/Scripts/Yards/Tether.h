#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Stretches a sprite that is one unit wide between two points in the plane: joints themselves are invisible.
class Tether : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Tether>& type);

    UlmarEngine::Ref<UlmarEngine::Transform> from, to;

private:
    void LateUpdate();
};
