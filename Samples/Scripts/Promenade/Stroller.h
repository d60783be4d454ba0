#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"

/// Sends a figure round a course, at one pace after the other. It only steers: the animator's root motion moves it.
class Stroller : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Stroller>& type);

    UlmarEngine::List<UlmarEngine::Vector3> course;
    UlmarEngine::List<UlmarEngine::String> paces; ///< the animator's triggers
    float paceLength = 3;                         ///< seconds
    float agility = 2.5f;                         ///< turning rate per second, as a share of the remaining turn

private:
    void Update();

    int nextMark = 0, nextPace = 0;
    float wait = 0;
};
