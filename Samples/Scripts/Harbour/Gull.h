#pragma once
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

/// A sprite that circles round its parent and beats its wings.
class Gull : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Gull>& type);

    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Sprite>> wingBeat;
    float radius = 5;
    float headStart = 0; ///< in seconds of its round

private:
    void Update();
};
