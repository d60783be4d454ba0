#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Binds the slider beside it to the volume of the toolkit's sounds.
class UISoundVolume : public ScriptBehaviour {
public:
    static void Describe(Description<UISoundVolume>& type);

private:
    void Awake();
    void OnChange();
};

} // namespace UlmarEngine::Brix
