#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class InvEquipment;

/// Equips a random item of the first database when it is clicked.
class EquipRandomItem : public ScriptBehaviour {
public:
    static void Describe(Description<EquipRandomItem>& type);

    Ref<InvEquipment> equipment;

private:
    void OnClick();
};

} // namespace UlmarEngine::Brix
