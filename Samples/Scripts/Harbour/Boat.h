#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Sails from buoy to buoy, tells the harbour master when it is home, and is taken out of the water.
class Boat : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Boat>& type);

    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Transform>> buoys;
    UlmarEngine::Ref<UlmarEngine::GameObject> master;
    float speed = 1;

private:
    void Start();
    UlmarEngine::Coroutine Sail();
};
