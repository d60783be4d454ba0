#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Drops copies of a prefab, one after the other, and clears each away in time.
class Hopper : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Hopper>& type);

    UlmarEngine::Ref<UlmarEngine::GameObject> goods;
    float interval = 1, lifetime = 10; // seconds

private:
    void Update();

    float wait = 0;
};
