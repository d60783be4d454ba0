#pragma once
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Receives an event of a door's animation clip: when the door stands open, the passers-by greet.
class Neighbour : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Neighbour>& type) {
        type.Class<ScriptBehaviour>("Neighbour");
        type.Field("passersBy", &Neighbour::passersBy);
        type.Method("DoorOpened", &Neighbour::DoorOpened);
    }

    UlmarEngine::List<UlmarEngine::Ref<UlmarEngine::Animator>> passersBy;

private:
    void DoorOpened(const UlmarEngine::String& greeting) {
        for (const auto& animator : passersBy) animator->SetTrigger(greeting);
    }
};
