#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Lets a camera see more above and below on an upright screen, so that nothing at the sides is lost.
class FitWidth : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<FitWidth>& type);

    float narrowest = 1; // width by height of a screen that needs no more than the camera's own view

private:
    void Awake();
    void Update();

    float m_HalfHeight = 1; // of that view, one metre ahead if it has a perspective
};
