/*
 * Declares a script with no fields; Start is private, and Describe registers it.
 */
#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Says good night.
class Evening : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Evening>& type);

private:
    void Start();
};
