#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Lets a camera see more above and below on an upright screen, so that nothing at the sides is lost.
class FitWidth : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<FitWidth>& type);

    float narrowest = 1; // width by height of the narrowest screen on which the camera's own view suffices

private:
    void Awake();
    void Update();

    float m_HalfHeight = 1; // of the camera's own view, for a perspective at a distance of one metre
};
