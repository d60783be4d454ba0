#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Sails from mark to mark, tells the harbour master when it is home, and is taken out of the water.
class Boat : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Boat>& type);

    UlmarEngine::Coroutine Sail(UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Transform>> course, float speed,
                                UlmarEngine::Ref<UlmarEngine::GameObject> master);
};
